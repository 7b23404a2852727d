// Two amounts that a question compares.
#pragma once

#include "parser/parser.h"

namespace calculator {

struct Amounts {
  Decimal first;
  Decimal second;
};

/// Their magnitudes, the second one in the unit of the first.
inline Result<Amounts> compare_amounts(const ParserContext& context, const CalcValue& first,
                                       const CalcValue& second, std::string_view purpose) {
  const Decimal magnitude = TRY(magnitude_for(first, purpose));
  TRY(magnitude_for(second, purpose));
  return Amounts{magnitude, TRY(comparable_magnitude(first, second, context.config()))};
}

}  // namespace calculator
