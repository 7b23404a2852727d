// Questions about the weather: "humidity in Paris", "Oslo weather tomorrow".
#pragma once

#include <optional>
#include <string_view>

#include "live/external_request.h"

namespace calculator {

/// The request of a text that is one such question.
std::optional<WeatherRequest> read_weather_question(std::string_view text);

}  // namespace calculator
