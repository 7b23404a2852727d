/*
 * Finds places by name in two tables built into the program. A text is normalized, looked up among
 * the names, and the row number found there leads to the place. On top of this lie the rules for
 * airports, which count by their code in capitals, and for weather, where the beginning of a
 * city's name can do.
 */
#include "places/place.h"

#include <algorithm>

#include "places/place_name.h"
#include "text/ascii.h"
#include "text/name_lengths.h"
#include "text/string_map.h"
#include "text/unicode.h"
#include "text/words.h"
#include "time/time_zone.h"

namespace calculator {
namespace {

// Names refer to these rows by number, so both tables must change together when a row moves.
constexpr Place kPlaces[] = {
#include "places/places.inc"
};

struct PlaceName {
  std::string_view text;
  std::uint16_t place;
};

// Must be sorted by text, as `complete_city_name` searches by halves and expects names with one
// beginning side by side. The texts must be in the form that `normalize_place_name` gives.
constexpr PlaceName kNames[] = {
#include "places/place_names.inc"
};

// Takes a name that is already normalized. The index is built on the first call.
const Place* find_normalized(std::string_view name) {
  static const RowIndex kByName(kNames, &PlaceName::text);
  const PlaceName* row = kByName.find(name);
  return row != nullptr ? &kPlaces[row->place] : nullptr;
}

/// The cities that a name begins, as far as it matters how many they are.
struct Completion {
  const Place* city = nullptr;
  bool ambiguous = false;
};

Completion complete_city_name(std::string_view beginning) {
  constexpr std::size_t kFewestCharacters = 3;
  Completion completion;
  if (count_characters(beginning) < kFewestCharacters) return completion;
  // Starts after a name equal to the beginning, which the caller has already looked up.
  const PlaceName* row = std::ranges::upper_bound(kNames, beginning, {}, &PlaceName::text);
  for (; row != std::end(kNames) && row->text.starts_with(beginning); ++row) {
    const Place* place = &kPlaces[row->place];
    // Several names may lead to one city, and that does not make the beginning ambiguous.
    if (place->kind != PlaceKind::City || place == completion.city) continue;
    if (completion.city != nullptr) return {nullptr, true};
    completion.city = place;
  }
  return completion;
}

}  // namespace

// A gazetteer pointer in the reference must not be null, since it is followed unchecked.
std::optional<std::string_view> canonical_time_zone_id(const ZoneReference& place) {
  if (const auto* zone = std::get_if<ZonePlace>(&place)) return find_zone_name(zone->zone.name);
  if (const auto* record = std::get_if<const Place*>(&place)) return (*record)->time_zone;
  const std::string_view zone = std::get<FetchedPlace>(place).time_zone;
  return equal_ignoring_case(zone, "utc") ? "UTC" : find_zone_name(zone);
}

const Place* find_place(std::string_view text) {
  return find_normalized(normalize_place_name(text));
}

int max_place_name_words() {
  static constexpr int kMost = most_words(kNames, &PlaceName::text);
  return kMost;
}

std::uint32_t max_place_name_words(std::string_view first_word) {
  static const NameLengths lengths(kNames, &PlaceName::text);
  const std::string word = normalize_place_name(first_word);
  // A first word such as "L’Aquila" normalizes to two words, so only the overall maximum is a sure
  // bound.
  if (word.empty() || word.contains(' ')) return max_place_name_words();
  const std::uint32_t most = lengths.most_words(word);
  // "St" turns into "saint" once another word follows, so names under both spellings count.
  return word == "st" ? std::max(most, lengths.most_words("saint")) : most;
}

// Tests only how the text is written, not that it is this airport's code; the callers here pass
// the place found by the same text.
bool is_iata_code_match(std::string_view text, const Place* place) {
  const std::string_view code = trim_white_space(text);
  return place != nullptr && place->kind == PlaceKind::Airport && code.size() == 3 &&
         std::ranges::all_of(code, is_ascii_capital);
}

const Place* resolve_place(std::string_view text) {
  const Place* place = find_place(text);
  if (place == nullptr || place->kind != PlaceKind::Airport) return place;
  return is_iata_code_match(text, place) ? place : nullptr;
}

// An exact name that is no airport wins, then a code in capitals, then a completed city. An
// airport found by a text in small letters is the last resort, and an ambiguous beginning rules
// out even that.
const Place* resolve_place_for_weather(std::string_view text) {
  const std::string name = normalize_place_name(text);
  const Place* place = find_normalized(name);
  if (place != nullptr && place->kind != PlaceKind::Airport) return place;
  if (is_iata_code_match(text, place)) return place;
  const Completion completion = complete_city_name(name);
  if (completion.ambiguous) return nullptr;
  return completion.city != nullptr ? completion.city : place;
}

}  // namespace calculator
