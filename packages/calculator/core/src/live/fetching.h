// What happens to a line between the host's fetchers: who is asked what, and the line's answer once
// everything has arrived. The host's own machinery only carries questions and answers.
#pragma once

#include <expected>
#include <optional>
#include <string>
#include <vector>

#include "live/live.h"

namespace calculator {

/// The weather at a place whose position or time zone isn't known: the place is fetched first.
bool needs_place(const WeatherRequest& request);
/// What the place fetcher is asked for such a request.
Json place_question(const WeatherRequest& request);
/// The request with what the place fetcher answered, or the text of the error.
std::expected<WeatherRequest, std::string> complete_with_place(WeatherRequest request,
                                                               const std::optional<Json>& fetched);

/// A line that could not be answered without outside data.
struct UnansweredLine {
  std::string text;
  std::string error;  // why not; it stands when a fetcher has nothing either
  std::vector<ExternalRequest> requests;
};

/// The line's answer with what was fetched for its requests, in their order, or the text of the
/// error.
std::expected<EvaluationOutcome, std::string> evaluate_with_fetched(
    const EvaluationContext& context, const UnansweredLine& line,
    const std::vector<std::optional<Json>>& fetched);

}  // namespace calculator
