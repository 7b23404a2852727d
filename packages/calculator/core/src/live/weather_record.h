// The weather as the host's fetcher tells it.
#pragma once

#include "live/provider_data.h"
#include "text/json_record.h"

namespace calculator {

/// Checks the kinds of the values; lists may differ in length, and any text may be a time.
JsonReading<WeatherData> read_weather_data(const Json& value);

}  // namespace calculator
