/*
 * Answers a line that is one travel-time question, once the estimates have been fetched. The line
 * is matched again, the shortest usable estimate becomes the value, and all usable ones are
 * described in the metadata together with the places and their time zones.
 */
#include "format/duration.h"
#include "live/answers.h"
#include "live/travel_estimate.h"
#include "live/travel_phrase.h"
#include "text/json.h"

namespace calculator {
namespace {

/// The zone that was fetched, else the gazetteer's.
void add_time_zone(Json& object, const char* name, const std::optional<std::string>& fetched,
                   const TravelPlace& place) {
  const std::optional<std::string>& zone = fetched ? fetched : place.time_zone;
  if (zone) object[name] = *zone;
}

}  // namespace

Result<EvaluationOutcome> answer_travel_time(std::string_view line,
                                             const TravelTimeRequest& request,
                                             const TravelTimeData& data,
                                             const CalculatorConfig& config) {
  std::optional<TravelPhrase> phrase = match_travel_phrase(line);
  // The comparison makes sure that the data belongs to what the line asks. The match is also
  // needed for its highlight tokens, which go into the answer at the end.
  if (!phrase || phrase->request != request) return error_unsupported("travel time");
  const std::vector<TravelEstimate> estimates = usable_estimates(data, request.mode);
  // Leaves with an error when no estimate is usable, so below there is a chosen mode and the list
  // isn't empty.
  const TravelEstimate chosen = TRY(shortest_estimate(estimates));

  Json described = Json::array();
  for (const auto& [mode, seconds] : estimates) {
    described.push_back({{"description", format_duration(seconds, config.locale)},
                         {"mode", travel_mode_name(mode)},
                         {"seconds", seconds.to_double()}});
  }
  Json metadata = {{"type", "travelTime"},
                   {"origin", request.origin.name},
                   {"destination", request.destination.name},
                   {"selectedMode", travel_mode_name(chosen.mode)},
                   {"estimates", std::move(described)}};
  // Present only when the phrase named a mode. It then equals selectedMode, since the estimates
  // were filtered by it.
  if (request.mode) metadata["requestedMode"] = travel_mode_name(*request.mode);
  add_time_zone(metadata, "originTimeZone", data.origin_time_zone, request.origin);
  add_time_zone(metadata, "destinationTimeZone", data.destination_time_zone, request.destination);
  return show_value(Timespan{.seconds = chosen.seconds}, json_text(metadata),
                    std::move(phrase->tokens), config);
}

}  // namespace calculator
