// Weather inside a longer expression: "temperature in Oslo - temperature in Rome".
#pragma once

#include <string_view>

#include "context/calculator_config.h"
#include "live/rewritten_line.h"

namespace calculator {

/// The line with a ProviderTextValue token for each question about the weather. `not_mine` when it
/// has none, or is nothing but one.
Reading<RewrittenLine> read_weather_operands(std::string_view line, const CalculatorConfig& config);

}  // namespace calculator
