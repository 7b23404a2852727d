/*
 * Turns a provider request and the data fetched for it into the outcome shown for a line. Control
 * enters at answer_question, which dispatches on the types of both halves of the pair, so a
 * request with data of another kind ends in an error and not in a wrong answer. Answers that are
 * calculator values go through show_value, which shares the normal presentation; a flight fills
 * its outcome by hand.
 */
#include "live/answers.h"

#include "engine/phrase_highlight.h"
#include "engine/presentation.h"
#include "text/json.h"

namespace calculator {
namespace {

Result<EvaluationOutcome> answer_time_at_place(std::string_view line, const PlaceRequest& request,
                                               const FetchedPlace& place,
                                               const CalculatorConfig& config) {
  const DateValue now = TRY(now_in_zone(ZoneSpec::named(place.time_zone), *config.clock));
  return show_value(Date{now}, {{"type", "other"}}, time_at_place_tokens(line, request.location),
                    config);
}

// Empty data is an answer too: the outcome then has the status "not-found" and no route, and no
// error is returned.
EvaluationOutcome answer_flight(const FlightRequest& request, const FlightData& flight) {
  return {.description = request.designator,
          .result = flight ? JsonText{{"route", json_text(*flight->route)}, {"status", "found"}}
                           : JsonText{{"status", "not-found"}},
          .metadata = {{"type", "other"}},
          .tokens = {},
          .type = "flight"};
}

}  // namespace

Result<EvaluationOutcome> show_value(const CalcValue& value, JsonText metadata,
                                     HighlightList tokens, const CalculatorConfig& config) {
  // The value is already computed, so the parser context gets no tokens and only carries the
  // configuration.
  ResultPresentation presentation = TRY(present(value, ParserContext({}, config)));
  return EvaluationOutcome{.description = std::move(presentation.text),
                           .result = std::move(presentation.value),
                           .metadata = std::move(metadata),
                           .tokens = std::move(tokens),
                           .type = presentation.kind};
}

Result<EvaluationOutcome> answer_question(std::string_view line, const ProviderPair& pair,
                                          const EvaluationContext& context) {
  using Answer = Result<EvaluationOutcome>;
  const CalculatorConfig& config = context.config();
  // The typed lambdas are preferred to the generic one wherever they match, whatever their order.
  // Every branch must return the same type, hence the explicit Answer on those that return a bare
  // outcome or error.
  return std::visit(
      Overloaded{
          [&](const TravelTimeRequest& request, const TravelTimeData& data) {
            return answer_travel_time(line, request, data, config);
          },
          [&](const FlightRequest& request, const FlightData& flight) -> Answer {
            return answer_flight(request, flight);
          },
          [&](const WeatherRequest& request, const WeatherData& weather) {
            return answer_weather(line, request, weather, config);
          },
          [&](const PlaceRequest& request, const FetchedPlace& place) -> Answer {
            // Only the current time can be answered from a fetched place; a request for any other
            // place function is refused.
            if (request.function != PlaceFunction::CurrentTime) {
              return error_unrecognized("provider data");
            }
            return answer_time_at_place(line, request, place, config);
          },
          [&](const HistoricalRateRequest& request, const HistoricalRateData& data) {
            return answer_past_rate(line, request, data, context);
          },
          [](const auto&, const auto&) -> Answer { return error_unrecognized("provider data"); },
      },
      pair.request, pair.data);
}

}  // namespace calculator
