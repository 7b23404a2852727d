/*
 * Describes the move between two prices as an amount, a percentage and a direction. It gives null
 * when the earlier price isn't positive or the arithmetic fails.
 */
#include "format/money.h"
#include "live/live.h"
#include "text/json.h"

namespace calculator {

Json stock_change_direction(const Decimal& current, const Decimal& previous,
                            std::string_view currency, const CalculatorConfig& config) {
  if (!previous.is_positive()) return nullptr;
  const Result<Decimal> change = checked_subtract(current, previous);
  if (!change) return nullptr;
  const Result<Decimal> exact_ratio = checked_divide(*change, previous);
  if (!exact_ratio) return nullptr;

  // What rounds to no hundredth of a percent is no move.
  const Decimal ratio = exact_ratio->round(4);
  // The sign follows the rounded ratio, not the amount: from 100 to 100.005 the ratio rounds to 0,
  // so the amount reads "$0.01" without a plus. For a fall the minus comes from the formatting.
  const char* sign = ratio.is_positive() ? "+" : "";
  const char* direction = ratio.is_positive() ? "up" : ratio.is_negative() ? "down" : "flat";
  return {{"change", sign + format_currency_amount(*change, currency, config.locale)},
          {"changePercent", sign + format_percent(ratio, config.locale)},
          {"direction", direction}};
}

}  // namespace calculator
