/*
 * Turns fetched weather into the outcome for a line. Functions listed in a small table get the
 * whole weather as JSON, and the others become a single value that goes through show_value. Both
 * ways hand on the same metadata and highlighted tokens.
 */
#include "engine/phrase_highlight.h"
#include "live/answers.h"
#include "live/weather_result.h"
#include "live/weather_value.h"
#include "text/json.h"

namespace calculator {
namespace {

/// The host draws the weather itself. It finds the data behind this mark in the description.
constexpr std::string_view kWeatherMark = "__weatherConditions_";

/// Questions that are answered with the whole weather. The host puts one measure in front.
struct WholeWeather {
  WeatherFunction function;
  std::string_view metric;
};
// An empty metric adds no "metric" key to the result.
constexpr WholeWeather kWholeWeather[] = {
    {WeatherFunction::Conditions, ""},
    {WeatherFunction::CurrentTemperature, ""},
    {WeatherFunction::WindSpeed, "wind"},
    {WeatherFunction::Precipitation, "precipitation"},
};

}  // namespace

Result<EvaluationOutcome> answer_weather(std::string_view line, const WeatherRequest& request,
                                         const WeatherData& weather,
                                         const CalculatorConfig& config) {
  JsonText metadata = {{"type", "other"}};
  HighlightList tokens = weather_phrase_tokens(line, request.location);
  const auto* whole = std::ranges::find(kWholeWeather, request.function, &WholeWeather::function);
  if (whole == std::end(kWholeWeather)) {
    return show_value(TRY(weather_value(request.function, weather, config)), std::move(metadata),
                      std::move(tokens), config);
  }

  Json result = TRY(build_weather_result(weather, request.hours_ahead, *config.clock));
  // The hours win when a period is set too. The period itself isn't written, and with neither
  // there is no "forecastMode".
  if (request.hours_ahead) {
    result["forecastMode"] = "hourly";
    result["hoursAhead"] = *request.hours_ahead;
  } else if (request.forecast_period) {
    result["forecastMode"] = "daily";
  }
  if (!whole->metric.empty()) result["metric"] = whole->metric;
  JsonText text = json_text(result);
  // Initializers in braces run in order, so the description has copied the text before `result`
  // moves it away.
  return EvaluationOutcome{.description = std::string(kWeatherMark).append(text.str()),
                           .result = std::move(text),
                           .metadata = std::move(metadata),
                           .tokens = std::move(tokens),
                           .type = "weather"};
}

}  // namespace calculator
