// Parses with trial values in place of data that isn't fetched yet. They tell how a line is meant.
#pragma once

#include <cstddef>

#include "context/calculator_config.h"
#include "lexer/token.h"
#include "value/calc_value.h"

namespace calculator {

/// The tokens make no sense, whatever the values are.
bool is_misread(const CalcResult& value);
/// As above, or not with values in such units.
bool is_misread_or_misfit(const CalcResult& value);

/// Tries parts of one line. A line of crafted words could ask for ever longer parts, so that all of
/// them together are limited to a few times the longest line.
class PartParser {
 public:
  explicit PartParser(const CalculatorConfig& config) : config_(config) {}

  bool has_value(const Tokens& part);

 private:
  const CalculatorConfig& config_;
  std::size_t tokens_left_ = 4096;
};

}  // namespace calculator
