// The state that one calculator keeps between lines.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "context/calculator_config.h"

namespace calculator {

/// What a line can ask about the weather, in the order of `weather_function_name`.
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
std::optional<WeatherFunction> weather_function_from_name(std::string_view name);

class EvaluationContext {
 public:
  explicit EvaluationContext(CalculatorConfig config,
                             std::vector<WeatherFunction> unsupported_weather_functions = {})
      : config_(std::move(config)),
        unsupported_weather_functions_(std::move(unsupported_weather_functions)) {}

  const CalculatorConfig& config() const { return config_; }
  const std::vector<WeatherFunction>& unsupported_weather_functions() const {
    return unsupported_weather_functions_;
  }
  /// The same configuration with a rate for every currency, so that a question about a past rate
  /// can be read before the rate is known. Made when first asked for.
  const CalculatorConfig& provider_config() const;
  void update_rates(CurrencyRates rates);

 private:
  CalculatorConfig config_;
  std::vector<WeatherFunction> unsupported_weather_functions_;
  mutable std::optional<CalculatorConfig> provider_config_;
};

}  // namespace calculator
