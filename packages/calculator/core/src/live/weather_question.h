// Questions about the weather: "humidity in Paris", "Oslo weather tomorrow".
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "live/external_request.h"

namespace calculator {

/// The request of a text that is one such question.
std::optional<WeatherRequest> read_weather_question(std::string_view text);

/// Whether the text begins with "rain in" or the like, after which a place may have any name.
bool introduces_weather_place(std::string_view text);

/// What can be asked about the weather, in lower case. Of two phrases with one beginning the longer
/// stands first.
struct WeatherAttribute {
  std::string_view phrase;
  WeatherFunction function;
};
std::span<const WeatherAttribute> weather_attributes();

}  // namespace calculator
