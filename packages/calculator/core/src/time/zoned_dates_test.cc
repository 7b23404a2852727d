/*
 * Checks the search for a time of day in both directions and the move of a date to another zone.
 * Each search result is compared as UTC text, so the Berlin cases show which of two equal clock
 * readings was chosen.
 */
#include "time/zoned_dates.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

std::string next(std::int64_t seconds, const char* reference, TimeDirection direction,
                 const char* zone = "UTC") {
  absl::Time instant;
  std::string error;
  EXPECT_TRUE(absl::ParseTime(absl::RFC3339_full, reference, &instant, &error)) << error;
  const auto found = next_time_of_day(seconds, {instant, *TimeZone::named(zone)}, direction);
  // Failures come back as their message, so one comparison serves results and errors alike.
  return found ? format_unix_millis_iso(found->unix_millis()) : found.error().message();
}

TEST(ZonedDates, TheNearestTimeOfDay) {
  using enum TimeDirection;
  EXPECT_EQ(next(32400, "2026-06-10T10:00:00Z", Forward), "2026-06-11T09:00:00.000Z");
  EXPECT_EQ(next(32400, "2026-06-10T09:00:00Z", Forward), "2026-06-11T09:00:00.000Z");
  // Half a second before nine, today's 09:00 still lies ahead.
  EXPECT_EQ(next(32400, "2026-06-10T08:59:59.5Z", Forward), "2026-06-10T09:00:00.000Z");
  EXPECT_EQ(next(32400, "2026-06-10T09:00:00Z", Backward), "2026-06-10T09:00:00.000Z");
  EXPECT_EQ(next(32400, "2026-06-10T08:00:00Z", Backward), "2026-06-09T09:00:00.000Z");
  // 86400 is one past the last second of a day.
  EXPECT_EQ(next(86400, "2026-06-10T08:00:00Z", Forward), "Unrecognized expression near 'time'");
  // 2:30 comes twice on the day when the clocks go back.
  EXPECT_EQ(next(9000, "2026-10-25T00:45:00Z", Forward, "Europe/Berlin"),
            "2026-10-25T01:30:00.000Z");
  // The readings of 2:30 are 00:30 and 01:30 UTC. At 01:15 the second has not come yet, so going
  // backward finds the first.
  EXPECT_EQ(next(9000, "2026-10-25T01:15:00Z", Backward, "Europe/Berlin"),
            "2026-10-25T00:30:00.000Z");
}

TEST(ZonedDates, DatesMoveFromZoneToZone) {
  // Tokyo is the system's zone here, and so the target when none is given.
  const FixedClock clock(absl::FromUnixSeconds(0), *TimeZone::named("Asia/Tokyo"));
  const auto moved =
      date_in_zone({2026, 6, 10}, {.hour = 20}, ZoneSpec::named("Europe/Berlin"), {}, clock);
  ASSERT_TRUE(moved);
  EXPECT_EQ(moved->date, (CivilDate{2026, 6, 11}));
  EXPECT_EQ(moved->time_of_day, TimeOfDay{.hour = 3});
  EXPECT_EQ(moved->zone, ZoneSpec::system());
  EXPECT_TRUE(moved->time_if_today && moved->display == DateDisplay::DateTime);

  const ZoneSpec utc = ZoneSpec::fixed(0);
  // The last permitted millisecond converts, and the one after it gives an error.
  EXPECT_TRUE(date_value_from_millis_in_zone(kMaxUnixMillis, utc, clock));
  EXPECT_EQ(date_value_from_millis_in_zone(kMaxUnixMillis + 1, utc, clock), error_out_of_range());
}

}  // namespace
}  // namespace calculator
