/*
 * Checks which texts yield a zone and which offsets local times get, against the zone database
 * installed on the machine. The offset rows go through `from_system_text`, so one table covers
 * both database zones and rules, and the Berlin cases can be compared between the two.
 */
#include "time/time_zone.h"

#include <filesystem>

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(TimeZone, OnlyListedNamesOpenFiles) {
  EXPECT_EQ(available_zone_names().front(), "Africa/Abidjan");
  EXPECT_EQ(TimeZone::named("europe/BERLIN")->name(), "Europe/Berlin");
  using std::string_view_literals::operator""sv;
  // The views carry their length, so the text with a zero byte stays longer than "Asia/Tokyo"; as
  // a C string it would end there and be found. "Asia" is a directory and therefore not listed.
  for (std::string_view name :
       {""sv, "Mars/Olympus"sv, "../zoneinfo/Asia/Tokyo"sv, "/usr/share/zoneinfo/Asia/Tokyo"sv,
        "Asia/Tokyo\0x"sv, " Asia/Tokyo"sv, "Asia"sv, "posixrules"sv, "zone.tab"sv,
        "localtime"sv}) {
    EXPECT_FALSE(TimeZone::named(name)) << name;
  }
}

TEST(TimeZone, LocalTimesThatAreSkippedOrRepeated) {
  struct Row {
    const char* zone;
    CivilDate date;
    TimeOfDay time;
    double earlier_hours;
    double later_hours;
  };
  constexpr const char* kBerlinByRule = "CET-1CEST,M3.5.0,M10.5.0/3";
  // In the row of 2024, J60 is 1 March although the year has a 29 February, which still has
  // standard time. "AEST-10AEDT" has its summer across the new year, and "XYZ3ABC" names neither a
  // daylight offset nor days, so both defaults apply.
  const Row rows[] = {
      {"America/New_York", {2026, 3, 8}, {2, 30}, -5, -5},
      {"America/New_York", {2026, 11, 1}, {1, 30}, -4, -5},
      {"America/New_York", {2026, 11, 1}, {2, 0}, -5, -5},
      {"Europe/Berlin", {2060, 7, 1}, {12, 0}, 2, 2},
      {"Europe/Berlin", {2060, 3, 28}, {2, 30}, 1, 1},
      {"Europe/Berlin", {2060, 10, 31}, {2, 30}, 2, 1},
      {"Australia/Lord_Howe", {2060, 4, 4}, {1, 45}, 11, 10.5},
      {kBerlinByRule, {2060, 3, 28}, {1, 59, 59}, 1, 1},
      {kBerlinByRule, {2060, 3, 28}, {2, 30}, 1, 1},
      {kBerlinByRule, {2060, 3, 28}, {3, 0}, 2, 2},
      {kBerlinByRule, {2060, 10, 31}, {1, 59, 59}, 2, 2},
      {kBerlinByRule, {2060, 10, 31}, {2, 30}, 2, 1},
      {kBerlinByRule, {2060, 10, 31}, {3, 0}, 1, 1},
      {"AEST-10AEDT,M10.1.0,M4.1.0/3", {2026, 1, 1}, {12, 0}, 11, 11},
      {"EST5EDT4,J60/0,300", {2024, 3, 1}, {1, 0}, -4, -4},
      {"EST5EDT4,J60/0,300", {2024, 2, 29}, {12, 0}, -5, -5},
      {"XYZ3ABC", {2026, 7, 1}, {12, 0}, -2, -2},
      {"<-0330>3:30", {2026, 7, 1}, {12, 0}, -3.5, -3.5},
  };
  for (const Row& row : rows) {
    const auto zone = TimeZone::from_system_text(row.zone);
    ASSERT_TRUE(zone) << row.zone;
    const LocalOffsets offsets = zone->offsets_of(row.date, row.time);
    EXPECT_EQ(offsets.earlier / 3600.0, row.earlier_hours) << row.zone << row.date.year;
    EXPECT_EQ(offsets.later / 3600.0, row.later_hours) << row.zone << row.date.year;
  }
}

TEST(TimeZone, SystemTextIsANamePathOrRule) {
  EXPECT_EQ(TimeZone::from_system_text("/usr/share/zoneinfo/Asia/Tokyo")->name(), "Asia/Tokyo");
  EXPECT_EQ(TimeZone::from_system_text("EST5EDT")->name(), "EST5EDT");
  // Noon UTC on 1 July 2026.
  const absl::Time summer = absl::FromUnixSeconds(1782907200);
  EXPECT_EQ(TimeZone::from_system_text("CET-1CEST")->abbreviation_at(summer), "CEST");
  // A copy outside the database has no listed name and is no rule, so it can be loaded only by its
  // path.
  const auto copy = std::filesystem::path(testing::TempDir()) / "localtime";
  std::filesystem::copy_file("/usr/share/zoneinfo/Asia/Tokyo", copy,
                             std::filesystem::copy_options::overwrite_existing);
  EXPECT_EQ(TimeZone::from_system_text(copy.native())->offset_at(summer), 9 * 3600);
  // Among these are a rule without its second change, a month 13, trailing text, an abbreviation
  // under three letters and an offset above 24 hours.
  for (const char* text : {"Mars/Olympus", "CET-1CEST,M3.5.0", "CET-1CEST,M13.5.0,M10.5.0",
                           "CET-1CEST,M3.5.0,M10.5.0x", "C-1", "CET-25", "/etc/passwd"}) {
    EXPECT_FALSE(TimeZone::from_system_text(text)) << text;
  }
}

}  // namespace
}  // namespace calculator
