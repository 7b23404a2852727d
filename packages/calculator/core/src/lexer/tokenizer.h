// Text to tokens.
#pragma once

#include <cstdint>
#include <string_view>

#include "calc_error.h"
#include "context/calculator_config.h"
#include "lexer/token.h"

namespace calculator {

/// Which reading to take where a line has two. Bit i of `mask` takes the other reading of the i-th
/// such place; `counter` tells afterwards how many there were.
struct AmbiguityChoices {
  std::uint32_t mask = 0;
  std::uint32_t counter = 0;

  /// Counts one more such place.
  bool take_other_reading() {
    const std::uint32_t place = counter++;
    return place < 32 && (mask >> place & 1) != 0;
  }
};

/// At least one token, or an error.
Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config,
                        AmbiguityChoices& choices);
Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config);

}  // namespace calculator
