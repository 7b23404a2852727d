/*
 * Moves an amount of money between years, either by the ratio of two yearly consumer price indices
 * or by compounding a fixed rate. Prices are found by subtracting the table's first year, which
 * works because the table is checked at compile time to have one row a year up to kLastPriceYear.
 * The arithmetic runs in doubles and is turned back into a decimal at the end.
 */
#include <cmath>
#include <iterator>

#include "facts/facts.h"

namespace calculator {
namespace {

struct ConsumerPrices {
  int year;
  double index;
};

// The consumer price index of the United States: all urban consumers, all items, yearly averages,
// 1982 to 1984 = 100.
constexpr ConsumerPrices kPrices[] = {
#include "tables/consumer_prices.inc"
};

constexpr bool years_have_no_gaps() {
  for (std::size_t i = 0; i < std::size(kPrices); ++i) {
    if (kPrices[i].year != kPrices[0].year + static_cast<int>(i)) return false;
  }
  return kPrices[std::size(kPrices) - 1].year == kLastPriceYear;
}
static_assert(years_have_no_gaps(), "consumer prices are found by counting years");

bool has_prices(int year) { return year >= kPrices[0].year && year <= kLastPriceYear; }
// Call only after has_prices(year), since an earlier or later year indexes outside the array.
double price_index(int year) { return kPrices[year - kPrices[0].year].index; }

}  // namespace

Result<Decimal> adjust_for_inflation(const Decimal& amount, int from_year, int to_year) {
  if (!has_prices(from_year) || !has_prices(to_year)) return amount;
  return decimal_from_f64(amount.to_double() * price_index(to_year) / price_index(from_year));
}

Result<Decimal> deflate_by_annual_rate(const Decimal& amount, int from_year, int to_year,
                                       const Decimal& rate) {
  const double growth = std::pow(1 + rate.to_double(), to_year - from_year);
  return decimal_from_f64(amount.to_double() / growth);
}

}  // namespace calculator
