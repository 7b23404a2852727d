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

/// "ba 117" as "BA117"; `strict` refuses what rather is a word, a unit or a product.
std::optional<std::string> parse_flight_designator(std::string_view text, bool strict);

}  // namespace calculator
