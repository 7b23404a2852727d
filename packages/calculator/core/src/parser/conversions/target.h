// A conversion to a unit or currency, as the readings of its target share it.
#pragma once

#include "parser/parser.h"

namespace calculator {

struct Target {
  const CalcValue& value;
  std::string_view word;  // "in", "to", "as", or empty

  CalcResult convert(const ParserContext& context, UnitRow unit) const;
  /// As above; the line may turn out to ask for nothing but this conversion.
  CalcResult convert_and_note(ParserContext& context, UnitRow unit) const;
};

// named_target.cc: "miles", "euro cents", "USD at 0.9 EUR/USD", "feet and inches"

Reading<CalcValue> to_named_target(ParserContext& context, const Target& target);

// formats.cc

/// A duration, or an angle at 15 degrees an hour, as hours, minutes and seconds.
CalcResult to_hms(ParserContext& context, const CalcValue& value);

}  // namespace calculator
