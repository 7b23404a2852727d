/*
 * Checks the abbreviation table in one direction and the two output forms in the other. The table
 * of results runs against a fixed clock whose system zone is Asia/Kolkata, which is what the row
 * without a zone shows.
 */
#include "time/zone_abbreviation.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

constexpr ZoneSpec kLosAngeles = ZoneSpec::named("America/Los_Angeles");

TEST(ZoneAbbreviation, StandsForAPlaceOrAnOffset) {
  EXPECT_EQ(lookup_zone_abbreviation("Pst"), kLosAngeles);
  EXPECT_EQ(lookup_zone_abbreviation("acdt"), ZoneSpec::fixed(37800));
  EXPECT_EQ(lookup_zone_abbreviation("sst"), ZoneSpec::fixed(-39600));
  // The whole word has to match, so a known abbreviation with a digit after it finds nothing.
  EXPECT_EQ(lookup_zone_abbreviation("CEST2"), std::nullopt);
}

TEST(ZoneAbbreviation, ResultsShowFamiliarOnesAndOffsets) {
  struct Row {
    std::optional<ZoneSpec> zone;
    const char* time;
    const char* abbreviation;
    const char* identifier;
  };
  const FixedClock clock(absl::UnixEpoch(), *TimeZone::named("Asia/Kolkata"));
  const Row rows[] = {
      {kLosAngeles, "2026-07-01", "PDT", "America/Los_Angeles"},
      {ZoneSpec::named("Europe/Berlin"), "2026-07-01", "GMT+2", "Europe/Berlin"},
      {ZoneSpec::named("Europe/London"), "2026-01-01", "GMT", "Europe/London"},
      {ZoneSpec::named("Europe/London"), "2026-07-01", "GMT+1", "Europe/London"},
      {ZoneSpec::fixed(0), "2026-07-01", "GMT", "GMT"},
      {ZoneSpec::fixed(-12600), "2026-07-01", "GMT-3:30", "GMT-0330"},
      {std::nullopt, "2026-07-01", "GMT+5:30", "Asia/Kolkata"},
  };
  for (const Row& row : rows) {
    absl::Time time;
    // Without an offset in the format the date is read as midnight UTC.
    ASSERT_TRUE(absl::ParseTime("%Y-%m-%d", row.time, &time, nullptr));
    const TimeZone zone = *time_zone_from_spec(row.zone.value_or(ZoneSpec::system()), clock);
    // The offset is taken at the same instant as the abbreviation, as `zone_abbreviation` expects;
    // London shows this with "GMT" in January and "GMT+1" in July.
    EXPECT_EQ(zone_abbreviation(row.zone, zone.offset_at(time), time, clock), row.abbreviation);
    EXPECT_EQ(zone_identifier_text(row.zone, clock), row.identifier);
  }
}

}  // namespace
}  // namespace calculator
