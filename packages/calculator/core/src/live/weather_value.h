// What a question about the weather is worth in arithmetic.
#pragma once

#include "context/calculator_config.h"
#include "context/weather_function.h"
#include "live/provider_data.h"
#include "value/calc_value.h"

namespace calculator {

/// The present weather, whatever time the question was about: temperatures in the locale's unit,
/// other measures in the unit in which they were fetched.
CalcResult weather_value(WeatherFunction function, const WeatherData& weather,
                         const CalculatorConfig& config);

}  // namespace calculator
