// How long a way takes, as the host's fetcher estimates it for each mode of travel.
#pragma once

#include <optional>
#include <vector>

#include "decimal/decimal.h"
#include "live/provider_data.h"

namespace calculator {

struct TravelEstimate {
  TravelMode mode = TravelMode::Driving;
  Decimal seconds;  // whole
};

/// Those of the wanted mode, or of all; what can't be a duration is left out.
std::vector<TravelEstimate> usable_estimates(const TravelTimeData& data,
                                             std::optional<TravelMode> mode);
/// The first of the shortest; an error when there is none.
Result<TravelEstimate> shortest_estimate(const std::vector<TravelEstimate>& estimates);

}  // namespace calculator
