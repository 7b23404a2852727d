// Places and zones that a line can name.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "time/date_value.h"

namespace calculator {

enum class PlaceKind : std::uint8_t { City, Country, Airport, Plain };

/// A record of the gazetteer; it lives as long as the program.
struct Place {
  std::optional<double> latitude;
  std::optional<double> longitude;
  std::string_view name;
  std::string_view display_name;
  std::string_view time_zone;
  std::string_view country_name;  // empty where there is none
  std::string_view country_code;
  PlaceKind kind = PlaceKind::Plain;
};

/// A place that the host's place fetcher found.
struct FetchedPlace {
  std::optional<double> latitude;
  std::optional<double> longitude;
  std::string name;
  std::string time_zone;

  friend bool operator==(const FetchedPlace&, const FetchedPlace&) = default;
};

/// A zone written as an abbreviation or an offset: "PST", "UTC+5".
struct ZonePlace {
  std::string name;
  ZoneSpec zone;

  friend bool operator==(const ZonePlace&, const ZonePlace&) = default;
};

/// What a line named to say where.
using ZoneReference = std::variant<ZonePlace, const Place*, FetchedPlace>;

/// The IANA id of the place's zone, as `available_zone_names` has it.
std::optional<std::string_view> canonical_time_zone_id(const ZoneReference& place);

/// The gazetteer's record of a name, whatever its case, accents and punctuation.
const Place* find_place(std::string_view text);
/// The most words that a name of the gazetteer has.
int max_place_name_words();
/// As above for names that begin with this word; 0 when none does.
std::uint32_t max_place_name_words(std::string_view first_word);
/// As `find_place`, but an airport's three letters count only when written as a code: "JFK".
const Place* resolve_place(std::string_view text);
/// As above; a beginning that only one city has is enough.
const Place* resolve_place_for_weather(std::string_view text);
bool is_iata_code_match(std::string_view text, const Place* place);

}  // namespace calculator
