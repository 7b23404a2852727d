// What a fetched quote of a stock is worth, and how it is told.
#pragma once

#include <string_view>

#include "context/calculator_config.h"
#include "live/provider_data.h"
#include "text/json_text.h"
#include "value/calc_value.h"

namespace calculator {

/// The price as money. `symbol` is how the line names the stock.
Result<TextUnitQuantity> stock_price(std::string_view symbol, const StockData& quote,
                                     const CalculatorConfig& config);
/// The quote with its rise or fall, for a line that is one stock and nothing else.
JsonText describe_stock(std::string_view symbol, const StockQuote& quote,
                        const CalculatorConfig& config);

}  // namespace calculator
