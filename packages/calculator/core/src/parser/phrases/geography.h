// Questions about places: "location of Paris", "distance from Paris to Rome".
#pragma once

#include "parser/parser.h"

namespace calculator {

// After "location of" and its like

RuleOutcome parse_location(ParserContext& context);
RuleOutcome parse_latitude(ParserContext& context);
RuleOutcome parse_longitude(ParserContext& context);

/// After "distance".
RuleOutcome parse_distance(ParserContext& context);
/// "Paris to Rome distance".
Reading<CalcValue> parse_distance_before_word(ParserContext& context);

}  // namespace calculator
