// Look-ups that are not written yet: each gives way to its real definition.
#include "places/place.h"

namespace calculator {

[[gnu::weak]] std::optional<std::string_view> canonical_time_zone_id(const ZoneReference&) {
  return std::nullopt;
}
[[gnu::weak]] const Place* find_place(std::string_view) { return nullptr; }
[[gnu::weak]] int max_place_name_words() { return 0; }
[[gnu::weak]] const Place* resolve_place(std::string_view) { return nullptr; }
[[gnu::weak]] bool is_iata_code_match(std::string_view, const Place*) { return false; }

}  // namespace calculator
