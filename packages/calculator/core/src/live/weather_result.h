// The weather at a place as the host shows it: now or at a coming hour, hour by hour, day by day.
#pragma once

#include <cstdint>
#include <optional>

#include "live/provider_data.h"
#include "time/clock.h"

namespace calculator {

/// With `hours_ahead` the weather of that hour stands in front, 0 being the present one; it fails
/// when there is no forecast for it.
Result<Json> build_weather_result(const WeatherData& weather,
                                  std::optional<std::uint32_t> hours_ahead, const Clock& clock);

}  // namespace calculator
