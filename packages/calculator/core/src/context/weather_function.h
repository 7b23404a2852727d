// What a line can ask about the weather.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace calculator {

// The values count up from 0 and serve as indexes into the table of names, so a new function needs
// its name at the same position there.
enum class WeatherFunction : std::uint8_t {
  Conditions,
  CurrentTemperature,
  ApparentTemperature,
  HighTemperature,
  LowTemperature,
  Humidity,
  WindSpeed,
  Sunrise,
  Sunset,
  RainfallAmount,
  SnowfallAmount,
  Moonrise,
  Moonset,
  PrecipitationChance,
  Precipitation,
  CloudCover,
  Visibility,
  WindDirection,
  DewPoint,
  UvIndex,
  Pressure,
  PressureDirection,
};
/// "currentTemperature", and back.
std::string_view weather_function_name(WeatherFunction function);
// Nothing when no name matches exactly: "humidity" is found, "Humidity" is not.
std::optional<WeatherFunction> weather_function_from_name(std::string_view name);

}  // namespace calculator
