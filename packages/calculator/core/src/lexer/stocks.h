// Stocks as a line names them: ticker symbols and names of companies.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace calculator {

struct StockReference {
  std::string text;  // in capitals
  std::size_t end = 0;
  bool search = false;  // a name to look for rather than a symbol

  friend bool operator==(const StockReference&, const StockReference&) = default;
};

/// "brk.b", "7203.T"
std::optional<StockReference> scan_ticker_symbol(std::u32string_view characters, std::size_t start);
/// A symbol, or a name of up to `max_words` words that ends before the words of arithmetic.
std::optional<StockReference> parse_stock_expression(std::u32string_view characters,
                                                     std::size_t start, int max_words);

}  // namespace calculator
