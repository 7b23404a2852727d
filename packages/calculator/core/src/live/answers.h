// Answers to lines that are one question about outside data and nothing else.
#pragma once

#include <string_view>

#include "live/live.h"

namespace calculator {

/// Refuses data that is of another kind than the request.
Result<EvaluationOutcome> answer_question(std::string_view line, const ProviderPair& pair,
                                          const EvaluationContext& context);

/// The outcome that shows a value.
Result<EvaluationOutcome> show_value(const CalcValue& value, JsonText metadata,
                                     HighlightList tokens, const CalculatorConfig& config);

// One kind of question each.

// travel_answer.cc
Result<EvaluationOutcome> answer_travel_time(std::string_view line,
                                             const TravelTimeRequest& request,
                                             const TravelTimeData& data,
                                             const CalculatorConfig& config);
// rate_answer.cc
Result<EvaluationOutcome> answer_past_rate(std::string_view line,
                                           const HistoricalRateRequest& request,
                                           const HistoricalRateData& data,
                                           const EvaluationContext& context);
// weather_answer.cc
Result<EvaluationOutcome> answer_weather(std::string_view line, const WeatherRequest& request,
                                         const WeatherData& weather,
                                         const CalculatorConfig& config);

}  // namespace calculator
