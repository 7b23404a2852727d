// Travel times inside a longer expression: "travel time from Leeds to York + 20 min".
#pragma once

#include <optional>
#include <string_view>

#include "context/calculator_config.h"
#include "live/rewritten_line.h"

namespace calculator {

/// The line with a ProviderValue token for each travel time. Nothing when it has none, or is
/// nothing but one.
std::optional<RewrittenLine> read_travel_operands(std::string_view line,
                                                  const CalculatorConfig& config);

}  // namespace calculator
