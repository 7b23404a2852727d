// What "in", "to" and "as" may mean after a value. Each reading starts on the word and answers
// `not_mine` where it has no meaning of this kind.
#pragma once

#include "parser/parser.h"

namespace calculator {

/// The next operand, for a reading that is given up when there is none.
std::optional<CalcValue> try_operand(ParserContext& context, BindingPower power);
/// The unit that stands after the word without an amount: the "miles" of "5 km to miles" are no
/// operand, nor are "hours & minutes".
std::optional<UnitRow> lone_unit_after_word(const ParserContext& context);

// intervals.cc

Reading<CalcValue> to_frame_interval(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_lap_interval(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_part_of_duration(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_date_after_duration(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_date_in_the_past(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_zone(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_end_of_time_range(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_end_of_date_range(ParserContext& context, const WordOperand& operand);

// ratios.cc

Reading<CalcValue> to_logarithm(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_power(ParserContext& context, const WordOperand& operand);
Reading<CalcValue> to_ratio(ParserContext& context, const WordOperand& operand);

}  // namespace calculator
