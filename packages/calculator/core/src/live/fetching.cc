/*
 * Takes a line from fetched JSON to its outcome. A weather request that lacks its position or zone
 * is first completed from a place answer; evaluate_with_fetched then decodes the answers by
 * position and evaluates the line with them.
 */
#include "live/fetching.h"

#include "text/json.h"

namespace calculator {

bool needs_place(const WeatherRequest& request) {
  return !request.latitude || !request.longitude || !request.time_zone;
}

Json place_question(const WeatherRequest& request) {
  return {{"type", "place"}, {"location", request.display_location.value_or(request.location)}};
}

std::expected<WeatherRequest, std::string> complete_with_place(WeatherRequest request,
                                                               const std::optional<Json>& fetched) {
  if (!fetched) return std::unexpected("Weather place unavailable");
  // The default request only tells the decoder which kind of data to expect.
  auto decoded = deserialize_provider_data(PlaceRequest{}, *fetched);
  if (!decoded) return std::unexpected(std::move(decoded).error());
  const auto& place = std::get<FetchedPlace>(*decoded);
  // Both coordinates are replaced even if one was known, so they come from the same place. Zone
  // and display name are kept if the request had them.
  request.latitude = place.latitude;
  request.longitude = place.longitude;
  if (!request.time_zone) request.time_zone = place.time_zone;
  if (!request.display_location) request.display_location = place.name;
  // The place may lack these values itself. needs_place goes first, as it makes sure that there is
  // a zone to look into.
  if (needs_place(request) || request.time_zone->empty()) {
    return std::unexpected("Weather place requires coordinates and a time zone");
  }
  return request;
}

std::expected<EvaluationOutcome, std::string> evaluate_with_fetched(
    const EvaluationContext& context, const UnansweredLine& line,
    const std::vector<std::optional<Json>>& fetched) {
  std::vector<ProviderPair> pairs;
  for (std::size_t i = 0; i < std::min(line.requests.size(), fetched.size()); ++i) {
    // One missing answer gives up the line with the error it had before fetching.
    if (!fetched[i]) return std::unexpected(line.error);
    auto data = deserialize_provider_data(line.requests[i], *fetched[i]);
    if (!data) return std::unexpected(std::move(data).error());
    pairs.push_back({line.requests[i], *std::move(data)});
  }

  auto outcome = evaluate_with_provider_data(context, line.text, pairs);
  if (outcome) return *std::move(outcome);
  // The second reading reuses the data already fetched. If it fails too, the error of the first is
  // reported.
  if (auto retry = prepare_slash_retry(context.config(), line.text)) {
    const EvaluationContext other(*std::move(retry), context.unsupported_weather_functions());
    if (auto second = evaluate_with_provider_data(other, line.text, pairs)) {
      return *std::move(second);
    }
  }
  return std::unexpected(outcome.error().message());
}

}  // namespace calculator
