/*
 * Checks the two stock scanners directly, without the tokenizer. Each row gives a text and the
 * reading expected from its start, and expect_reading compares the whole result. The rows pair a
 * text that fits with close ones that do not, which pins the limits on length, suffixes and words.
 */
#include "lexer/stocks.h"

#include <gtest/gtest.h>

#include "text/unicode.h"

namespace calculator {
namespace {

struct Row {
  std::string_view text;
  std::string_view expected;  // empty: nothing is read
  std::size_t end = 0;
  bool search = false;
};

void expect_reading(const Row& row, const std::optional<StockReference>& stock) {
  std::optional<StockReference> expected;
  // An empty `expected` leaves the optional unset, so the scanner must return nothing rather than
  // an empty text.
  if (!row.expected.empty()) expected = {std::string(row.expected), row.end, row.search};
  EXPECT_EQ(stock, expected) << row.text << (stock ? " as " + stock->text : "");
}

// Ten characters are read and eleven are refused, not cut. An underscore or an accented letter
// after the symbol refuses it too.
TEST(Stocks, TickerSymbols) {
  for (const Row& row : {
           Row{"aapl,", "AAPL", 4},
           Row{"brk.b", "BRK.B", 5},
           Row{"BRK.BERKS", "BRK", 3},
           Row{"BRK.B2", "BRK", 3},
           Row{"RDS-A.L", "RDS-A.L", 7},
           Row{"VOD.L.X.Y", "VOD.L.X", 7},
           Row{"1234.T", "1234.T", 6},
           Row{"1234", ""},
           Row{"AT&T", "AT&T", 4},
           Row{"A& B", "A", 1},
           Row{"&T", ""},
           Row{"AAPL_", ""},
           Row{"AAPLé", ""},
           Row{"ABCDEFGHIJ", "ABCDEFGHIJ", 10},
           Row{"ABCDEFGHIJK", ""},
       }) {
    expect_reading(row, scan_ticker_symbol(utf8_to_characters(row.text), 0));
  }
}

// The limit of six words drops the "g" of "a b c d e f g". The row of three long words has 50
// characters, above the 48 allowed, and gives nothing.
TEST(Stocks, NamesEndBeforeArithmetic) {
  for (const Row& row : {
           Row{"apple inc plus 5", "APPLE INC", 9, true},
           Row{"apple in eur", "APPLE", 5},
           Row{"apple inc raised to 2", "APPLE INC", 9, true},
           Row{"apple inc raised", "APPLE INC RAISED", 16, true},
           Row{"apple inc divided by 2", "APPLE INC", 9, true},
           Row{"space  x", "SPACE X", 8, true},
           Row{"space x (2)", "SPACE", 5},
           Row{"x 5", "X", 1},
           Row{"johnson & johnson in usd", "JOHNSON & JOHNSON", 17, true},
           Row{"a b c d e f g", "A B C D E F", 11, true},
           Row{"groß ag", "GROSS AG", 7, true},
           Row{"l’oréal", "L’ORÉAL", 7, true},
           Row{"3m", "3M", 2},
           Row{"abcdefghijklmnop abcdefghijklmnop abcdefghijklmnop", ""},
           Row{"", ""},
       }) {
    expect_reading(row, parse_stock_expression(utf8_to_characters(row.text), 0, 6));
  }
  // With one word allowed, the same text gives the symbol APPLE instead of a name to search.
  expect_reading({"apple inc", "APPLE", 5}, parse_stock_expression(U"apple inc", 0, 1));
}

}  // namespace
}  // namespace calculator
