// The pictures for kinds of weather.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace calculator {

/// The name of the picture for a condition code of the host's weather service, one of its
/// WeatherConditionSymbol: "partlyCloudy".
std::string_view weather_symbol(const std::optional<std::string>& condition_code, bool is_night);

}  // namespace calculator
