#include "context/evaluation_context.h"

#include <algorithm>
#include <array>

namespace calculator {
namespace {

constexpr std::array<std::string_view, 22> kWeatherFunctionNames = {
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
  return kWeatherFunctionNames[static_cast<std::size_t>(function)];
}

std::optional<WeatherFunction> weather_function_from_name(std::string_view name) {
  const auto* found = std::ranges::find(kWeatherFunctionNames, name);
  if (found == kWeatherFunctionNames.end()) return std::nullopt;
  return static_cast<WeatherFunction>(found - kWeatherFunctionNames.begin());
}

const CalculatorConfig& EvaluationContext::provider_config() const {
  if (!provider_config_) {
    provider_config_ = config_;
    provider_config_->currency_rates = with_placeholder_rates(config_.currency_rates);
  }
  return *provider_config_;
}

void EvaluationContext::update_rates(CurrencyRates rates) {
  config_.currency_rates = std::move(rates);
  provider_config_.reset();
}

}  // namespace calculator
