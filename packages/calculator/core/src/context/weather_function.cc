/*
 * Translates weather functions to their names and back through one table, in which an enumerator's
 * value is the index of its name.
 */
#include "context/weather_function.h"

#include <algorithm>
#include <array>

namespace calculator {
namespace {

/// In the order of `WeatherFunction`.
constexpr std::array<std::string_view, 22> kNames = {
    "conditions",
    "currentTemperature",
    "apparentTemperature",
    "highTemperature",
    "lowTemperature",
    "humidity",
    "windSpeed",
    "sunrise",
    "sunset",
    "rainfallAmount",
    "snowfallAmount",
    "moonrise",
    "moonset",
    "precipitationChance",
    "precipitation",
    "cloudCover",
    "visibility",
    "windDirection",
    "dewPoint",
    "uvIndex",
    "pressure",
    "pressureDirection",
};

}  // namespace

std::string_view weather_function_name(WeatherFunction function) {
  return kNames[static_cast<std::size_t>(function)];
}

std::optional<WeatherFunction> weather_function_from_name(std::string_view name) {
  // Only an exact match counts, upper and lower case included. Its position is the enumerator's
  // value: "humidity" at index 5 gives Humidity.
  const auto* found = std::ranges::find(kNames, name);
  if (found == kNames.end()) return std::nullopt;
  return static_cast<WeatherFunction>(found - kNames.begin());
}

}  // namespace calculator
