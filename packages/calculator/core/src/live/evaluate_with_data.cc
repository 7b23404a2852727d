// The second reading of a line, now that its data is there.
#include <algorithm>
#include <cmath>
#include <memory>

#include "live/answers.h"
#include "live/live.h"
#include "live/stock_operands.h"
#include "live/stock_quote.h"
#include "live/travel_estimate.h"
#include "live/travel_operands.h"
#include "live/unknown_places.h"
#include "live/weather_operands.h"
#include "live/weather_value.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// Gives a line its outcome once its requests have been answered. The last function picks a reader
// by the kinds of request among the pairs; the reader turns the line into tokens and slots, each
// slot naming a token and the request that fills it. Every slot is then matched with fetched data,
// its token is filled in a copy of the list, and the tokens are evaluated as an ordinary
// expression. A single pair that no reader claims is answered as a question of its own, and a slot
// without data makes the whole line an error.
bool is_place_lookup(const ExternalRequest& request) {
  const auto* place = std::get_if<PlaceRequest>(&request);
  return place != nullptr && place->function == PlaceFunction::Lookup;
}
bool is_stock(const ExternalRequest& request) {
  return std::holds_alternative<StockRequest>(request);
}
bool is_travel_operand(const ExternalRequest& request) {
  const auto* travel = std::get_if<TravelTimeRequest>(&request);
  return travel != nullptr && travel->as_value;
}

// A missing coordinate counts as 0 and passes. The limits themselves pass too, so 90 is accepted
// and 90.5 is not; NaN fails, as it compares false with everything.
bool is_on_globe(const FetchedPlace& place) {
  return std::abs(place.latitude.value_or(0)) <= 90 && std::abs(place.longitude.value_or(0)) <= 180;
}

std::shared_ptr<const CalcValue> shared(CalcValue value) {
  return std::make_shared<const CalcValue>(std::move(value));
}

/// Puts what was fetched into the token that stands for it.
Result<void> fill_token(Token& token, const ExternalRequest& request, const ProviderData& data,
                        const CalculatorConfig& config) {
  // The pair of request and data types picks the overload. Kinds that don't belong together, such
  // as a stock request with weather data, reach the generic overload at the end and become an
  // error.
  return std::visit(
      Overloaded{
          [&](const PlaceRequest&, const FetchedPlace& place) -> Result<void> {
            if (!is_on_globe(place)) return error_no_value();
            token.kind = token::ProviderRecord{std::make_shared<const FetchedPlace>(place)};
            return {};
          },
          [&](const StockRequest& stock, const StockData& quote) -> Result<void> {
            const TextUnitQuantity price = TRY(stock_price(stock.symbol, quote, config));
            token.kind = token::StockTicker{stock.symbol, stock.search, shared(price)};
            return {};
          },
          [&](const TravelTimeRequest& travel, const TravelTimeData& times) -> Result<void> {
            // Unlike the other kinds, the token has to be a ProviderValue already, since only its
            // value is replaced and the rest of the token stays as the reader made it.
            auto* operand = std::get_if<token::ProviderValue>(&token.kind);
            if (operand == nullptr) return error_no_value();
            const auto estimate = TRY(shortest_estimate(usable_estimates(times, travel.mode)));
            operand->value = shared(Timespan{.seconds = estimate.seconds});
            return {};
          },
          [&](const WeatherRequest& question, const WeatherData& weather) -> Result<void> {
            CalcValue value = TRY(weather_value(question.function, weather, config));
            token.kind = token::ProviderTextValue{question.location, shared(std::move(value))};
            return {};
          },
          [](const auto&, const auto&) -> Result<void> { return error_no_value(); },
      },
      request, data);
}

// The first pair accepted by have_same_answer wins, and null means that none was. The pointer
// leads into the caller's vector, so it is good only while that vector lives unchanged.
const ProviderData* find_data(const std::vector<ProviderPair>& pairs,
                              const ExternalRequest& request) {
  for (const ProviderPair& pair : pairs) {
    if (have_same_answer(pair.request, request)) return &pair.data;
  }
  return nullptr;
}

Result<EvaluationOutcome> evaluate_operands(std::string_view line,
                                            const std::optional<RewrittenLine>& rewritten,
                                            const std::vector<ProviderPair>& pairs,
                                            const CalculatorConfig& config) {
  if (!rewritten) return error_no_value();
  // A copy is filled, because the rewritten line is const here and evaluate_stocks reads it again
  // afterwards.
  Tokens tokens = rewritten->tokens;
  for (const DataSlot& slot : rewritten->slots) {
    const ProviderData* data = find_data(pairs, slot.request);
    if (data == nullptr) return error_no_value();
    TRY(fill_token(tokens[slot.token], slot.request, *data, config));
  }
  return evaluate_tokens(config, line, tokens);
}

/// A line that is one stock and nothing else tells more than its price.
Result<EvaluationOutcome> evaluate_stocks(std::string_view line,
                                          const std::vector<ProviderPair>& pairs,
                                          const CalculatorConfig& config) {
  const std::optional<RewrittenLine> rewritten = read_stock_operands(line, config);
  // This has to come first: its success proves that the line was rewritten and that each slot
  // found data of the fitting kind, which the unchecked dereferences below rely on.
  EvaluationOutcome outcome = TRY(evaluate_operands(line, rewritten, pairs, config));
  // In a longer expression the outcome keeps the metadata that evaluate_tokens gave it.
  if (rewritten->tokens.size() == 1) {
    const auto& stock = std::get<StockRequest>(rewritten->slots.front().request);
    const auto& quote = std::get<StockData>(*find_data(pairs, stock));
    outcome.metadata = describe_stock(stock.symbol, *quote, config);
  }
  return outcome;
}

}  // namespace

Result<EvaluationOutcome> evaluate_with_provider_data(const EvaluationContext& context,
                                                      std::string_view line,
                                                      const std::vector<ProviderPair>& pairs) {
  line = trim_leading_white_space(line);
  const CalculatorConfig& config = context.config();
  const auto any = [&](auto is_wanted) {
    return std::ranges::any_of(pairs, is_wanted, &ProviderPair::request);
  };
  // The order decides for mixed pairs: one place lookup sends the line to the place reader, even
  // if stocks were fetched as well. Only one reader is used, so its slots must all find their
  // data.
  if (any(is_place_lookup)) {
    return evaluate_operands(line, find_unknown_places(line, config), pairs, config);
  }
  if (any(is_stock)) return evaluate_stocks(line, pairs, config);
  if (any(is_travel_operand)) {
    return evaluate_operands(line, read_travel_operands(line, config), pairs, config);
  }
  // Weather is recognised from the line, not from the pairs. An empty result means that the reader
  // leaves the line alone, while an error from it ends the evaluation here.
  if (const auto rewritten = TRY(read_weather_operands(line, config))) {
    return evaluate_operands(line, rewritten, pairs, config);
  }
  if (pairs.size() == 1) return answer_question(line, pairs.front(), context);
  return error_no_value();
}

}  // namespace calculator
