// The state that one calculator keeps between lines.
#pragma once

#include <optional>
#include <vector>

#include "context/calculator_config.h"
#include "context/weather_function.h"

namespace calculator {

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
