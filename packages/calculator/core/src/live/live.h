// Questions that need outside data: what they need, and their answers once it is there.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "context/evaluation_context.h"
#include "engine/engine.h"
#include "live/external_request.h"
#include "live/provider_data.h"

namespace calculator {

/// What a line needs. With `force` also for lines that can be answered without.
RequestCollection external_requests(const EvaluationContext& context, std::string_view line,
                                    bool force);

/// A request with the data that was fetched for it.
struct ProviderPair {
  ExternalRequest request;
  ProviderData data;
};
Result<EvaluationOutcome> evaluate_with_provider_data(const EvaluationContext& context,
                                                      std::string_view line,
                                                      const std::vector<ProviderPair>& pairs);

/// The rise or fall of a price with its texts; null when there is none to tell.
Json stock_change_direction(const Decimal& current, const Decimal& previous,
                            std::string_view currency, const CalculatorConfig& config);

/// What a text may be to be read as a flight.
enum class FlightText : std::uint8_t {
  Any,      // "ba 117"
  OneWord,  // and no product, such as "A320"
  Certain,  // nor what can be a unit or another word: "AM12"
};
/// "ba 117" as "BA117". After the word "flight" any text will do.
std::optional<std::string> parse_flight_designator(std::string_view text, FlightText accepted);

}  // namespace calculator
