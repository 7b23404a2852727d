// Stocks in a line: "$AAPL", "10 * stock apple".
#pragma once

#include <optional>
#include <string_view>

#include "context/calculator_config.h"
#include "live/rewritten_line.h"

namespace calculator {

/// The line with a StockTicker token for each stock, also when it is nothing but one.
std::optional<RewrittenLine> read_stock_operands(std::string_view line,
                                                 const CalculatorConfig& config);

}  // namespace calculator
