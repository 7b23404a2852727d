// What kind of question a line asked: the metadata of its result.
#pragma once

#include "parser/parser_context.h"
#include "text/json_text.h"

namespace calculator {

/// An object whose "type" names the kind of question.
JsonText build_result_kind(const CalcValue& value, const ParserContext& parsed);

}  // namespace calculator
