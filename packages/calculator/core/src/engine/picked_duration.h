// The duration picker takes durations, and the time until a date or time of day.
#pragma once

#include "parser/parser_context.h"

namespace calculator {

/// A positive timespan, or the error that the line has no value.
CalcResult pick_duration(const CalcValue& value, const ParserContext& parsed,
                         bool leading_word_stripped);

}  // namespace calculator
