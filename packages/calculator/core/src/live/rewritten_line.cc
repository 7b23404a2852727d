/*
 * Decides when two requests can share one fetched answer, and uses that to list what a line needs
 * without asking twice. Weather and places are compared loosely, other kinds by full equality.
 */
#include "live/rewritten_line.h"

#include <algorithm>

#include "text/ascii.h"

namespace calculator {
namespace {

// Either the same name or the same pair of coordinates will do, and coordinates must match
// exactly. So two requests can each match a third without matching each other.
bool at_same_place(const WeatherRequest& a, const WeatherRequest& b) {
  if (equal_ignoring_case(a.location, b.location)) return true;
  return a.latitude && a.longitude && a.latitude == b.latitude && a.longitude == b.longitude;
}

}  // namespace

bool have_same_answer(const ExternalRequest& a, const ExternalRequest& b) {
  // Also what makes the std::get calls on b below valid.
  if (a.index() != b.index()) return false;
  if (const auto* weather = std::get_if<WeatherRequest>(&a)) {
    return at_same_place(*weather, std::get<WeatherRequest>(b));
  }
  if (const auto* place = std::get_if<PlaceRequest>(&a)) {
    const auto& other = std::get<PlaceRequest>(b);
    return place->function == other.function &&
           equal_ignoring_case(place->location, other.location);
  }
  return a == b;
}

std::vector<ExternalRequest> requests_of(const RewrittenLine& line) {
  std::vector<ExternalRequest> requests;
  for (const DataSlot& slot : line.slots) {
    // The first of several matching requests is kept, in the order of the line. A later slot may
    // thus hold a request that isn't in the list, and its answer has to be found with
    // have_same_answer, not with ==.
    const bool is_asked = std::ranges::any_of(requests, [&slot](const ExternalRequest& request) {
      return have_same_answer(request, slot.request);
    });
    if (!is_asked) requests.push_back(slot.request);
  }
  return requests;
}

}  // namespace calculator
