/*
 * Checks the built-in places from the normalized name up to the look-ups that use it: exact names,
 * airport codes, beginnings of cities and zone ids. The expectations rest on the real tables, so a
 * change to the data can alter them.
 */
#include "places/place.h"

#include <gtest/gtest.h>

#include "places/place_name.h"
#include "time/time_zone.h"

namespace calculator {
namespace {

TEST(PlaceName, MeetsHoweverItIsWritten) {
  struct Row {
    std::string_view text;
    std::string_view name;
  };
  // The straight apostrophe is dropped and joins "ohare", while the curly one separates "l
  // aquila". Greek keeps its accents, and "²" counts as a character of the name.
  for (const auto& [text, name] : {
           Row{"St. Petersburg", "saint petersburg"},
           Row{"St.Louis", "saint louis"},
           Row{"St-Étienne", "saint etienne"},
           Row{"St. St. Louis", "saint saint louis"},
           Row{"Port St. Lucie", "port saint lucie"},
           Row{"Main St", "main st"},
           Row{"st.", "st"},
           Row{"O'Hare", "ohare"},
           Row{"L’Aquila", "l aquila"},
           Row{"  New   York  ", "new york"},
           Row{"Washington, D.C.", "washington dc"},
           Row{"İstanbul", "istanbul"},
           Row{"Bo\u0308blingen", "boblingen"},
           Row{"Ηράκλειο", "ηράκλειο"},
           Row{"Straße Œuf", "strasse oeuf"},
           Row{"Reykjavík²", "reykjavik²"},
           Row{"(東京)", "東京"},
           Row{"...,", ""},
       }) {
    EXPECT_EQ(normalize_place_name(text), name) << text;
  }
}

// Puts a record on one line so that a failed row shows all of it. Empty parts are left out, so the
// last part may be a country's name or its code.
std::string summary(const Place* place) {
  if (place == nullptr) return "nothing";
  // Indexed by the enum's value, so the order must be that of `PlaceKind`.
  constexpr std::string_view kKinds[] = {"city", "country", "airport", "plain"};
  std::string text(kKinds[static_cast<int>(place->kind)]);
  for (const std::string_view part :
       {place->display_name, place->time_zone, place->country_name, place->country_code}) {
    if (!part.empty()) text.append(" | ").append(part);
  }
  return text;
}

TEST(Gazetteer, OfPlacesWithOneNameTheLikelierIsMeant) {
  struct Row {
    std::string_view text;
    std::string_view place;
  };
  // A record's country code is not itself a name: the UK carries "GB", yet "gb" finds nothing.
  // States such as Georgia are of the kind country, with no code.
  for (const auto& [text, place] : {
           Row{"FRANKFURT AM MAIN", "city | Frankfurt am Main | Europe/Berlin | Germany | DE"},
           Row{"frankfurt", "city | Frankfurt am Main | Europe/Berlin | Germany | DE"},
           Row{"georgia", "country | Georgia | America/New_York | USA"},
           Row{"washington", "country | Washington | America/Los_Angeles | USA"},
           Row{"south dakota", "country | South Dakota | America/Chicago | USA"},
           Row{"uk", "country | UK | Europe/London | GB"},
           Row{"congo", "country | Republic of the Congo | Africa/Brazzaville | CG"},
           Row{"bln", "city | Berlin | Europe/Berlin | Germany | DE"},
           Row{"ny", "city | New York | America/New_York | USA | US"},
           Row{"eastern time", "city | New York | America/New_York | USA | US"},
           Row{"atl", "plain | atl | America/New_York"},
           Row{"gb", "nothing"},
           Row{"namibia", "nothing"},
           Row{"in", "nothing"},
           Row{"", "nothing"},
       }) {
    EXPECT_EQ(summary(find_place(text)), place) << text;
  }
}

TEST(Gazetteer, TheFirstWordTellsHowLongANameMayBe) {
  // "frankfurt am main" has three words.
  EXPECT_EQ(max_place_name_words("Frankfurt"), 3);
  EXPECT_EQ(max_place_name_words("St."), max_place_name_words("saint"));
  EXPECT_EQ(max_place_name_words("L’Aquila"), max_place_name_words());
  EXPECT_EQ(max_place_name_words("parsnip"), 0);
}

// The gazetteer finds the airport in either case, but `resolve_place` wants the capitals. The
// assertion comes first because the coordinates are read through the pointer.
TEST(Gazetteer, AnAirportIsNamedByItsCodeInCapitals) {
  const Place* heathrow = find_place("lhr");
  ASSERT_NE(heathrow, nullptr);
  EXPECT_EQ(resolve_place("LHR"), heathrow);
  EXPECT_EQ(resolve_place(" LHR "), heathrow);
  EXPECT_EQ(resolve_place("lhr"), nullptr);
  EXPECT_EQ(resolve_place_for_weather("LHR"), heathrow);
  EXPECT_NEAR(*heathrow->latitude, 51.47, 0.01);
  EXPECT_NEAR(*heathrow->longitude, -0.46, 0.01);
  // Three capitals are not enough when the name leads to a place of another kind.
  EXPECT_FALSE(is_iata_code_match("OSL", find_place("osl"))) << "this is the city";
}

// A beginning may run into a second word, as "new y" does, and may use any of a city's names. "lo"
// fails for having fewer than three characters.
TEST(Gazetteer, WeatherNeedsOnlyTheBeginningOfACity) {
  EXPECT_EQ(resolve_place_for_weather("Lond"), find_place("london"));
  EXPECT_EQ(resolve_place_for_weather("new y"), find_place("new york"));
  EXPECT_EQ(resolve_place_for_weather("muni"), find_place("munich"));
  EXPECT_EQ(resolve_place_for_weather("munc"), find_place("munchen"));
  for (const std::string_view ambiguous : {"mun", "san f", "springf", "lo", "georg"}) {
    EXPECT_EQ(resolve_place_for_weather(ambiguous), nullptr) << ambiguous;
  }
}

TEST(Gazetteer, AZoneIsGivenAsTheDatabaseWritesIt) {
  // The fetched record is gone by the time the id is compared, so the id must not be a view of its
  // text. The coordinates are left empty, as the zone does not depend on them.
  const auto fetched = [](std::string zone) {
    return canonical_time_zone_id(FetchedPlace{{}, {}, "Somewhere", std::move(zone)});
  };
  EXPECT_EQ(fetched("europe/paris"), "Europe/Paris");
  EXPECT_EQ(fetched("uTc"), "UTC");
  EXPECT_EQ(fetched("Mars/Olympus"), std::nullopt);
  // Text from a fetcher yields an id only if it matches a known zone name.
  EXPECT_EQ(fetched("../../etc/passwd"), std::nullopt);
  // The pointer converts to the reference's gazetteer alternative, whose zone is returned as the
  // record has it.
  EXPECT_EQ(canonical_time_zone_id(find_place("paris")), "Europe/Paris");
}

}  // namespace
}  // namespace calculator
