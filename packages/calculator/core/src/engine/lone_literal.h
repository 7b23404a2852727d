// A line that is nothing but one value gets its most useful reading: "5 miles" are kilometres,
// "9:30" is today at that time.
#pragma once

#include "parser/parser_context.h"

namespace calculator {

CalcResult read_lone_literal(CalcValue value, ParserContext& parsed);

}  // namespace calculator
