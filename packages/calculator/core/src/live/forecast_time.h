// The times in a weather forecast, and the hour of it that counts.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "live/provider_data.h"
#include "time/clock.h"

namespace calculator {

/// "2024-01-15T14:00:00Z" or with an offset; the seconds may be left out.
std::optional<absl::Time> parse_timestamp(const std::string& text);

/// The present instant on the clocks of the place, or on the system's where its zone isn't known.
ZonedTime now_at_place(const WeatherData& weather, const Clock& clock);

/// The entry of the hourly lists for the hour that lies so many hours ahead; nothing where the
/// forecast ends before. Texts that are no times are passed over.
std::optional<std::size_t> forecast_hour_index(const WeatherData& weather, const ZonedTime& now,
                                               std::uint32_t hours_ahead);
/// That for the present hour; the first where there is none.
std::size_t current_forecast_hour(const WeatherData& weather, const ZonedTime& now);

}  // namespace calculator
