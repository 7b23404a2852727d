/*
 * Reduces fetched estimates to whole, non-negative durations of the wanted mode and picks the
 * shortest.
 */
#include "live/travel_estimate.h"

#include <algorithm>
#include <cmath>

namespace calculator {

std::vector<TravelEstimate> usable_estimates(const TravelTimeData& data,
                                             std::optional<TravelMode> mode) {
  std::vector<TravelEstimate> usable;
  for (const TravelTimeEstimate& estimate : data.estimates) {
    if (mode && estimate.mode != *mode) continue;
    if (estimate.seconds < 0) continue;
    // Rounding comes first, so 89.6 seconds count as 90. What has no exact decimal is dropped
    // without an error.
    const Result<Decimal> seconds = exact_decimal_from_f64(std::round(estimate.seconds));
    if (seconds) usable.push_back({estimate.mode, *seconds});
  }
  return usable;
}

Result<TravelEstimate> shortest_estimate(const std::vector<TravelEstimate>& estimates) {
  // Of equal durations the one listed first in the fetched data wins, as min_element returns the
  // first.
  const auto shortest = std::ranges::min_element(estimates, {}, &TravelEstimate::seconds);
  if (shortest == estimates.end()) return error_unsupported("travel time");
  return *shortest;
}

}  // namespace calculator
