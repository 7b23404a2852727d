/*
 * Pins solar times to the millisecond and the moon's day to the unit, so a small change in the
 * astronomy shows up here. The solar rows go through a zone looked up by name, because the
 * requested date is a date of that zone. Failures share the result column with times: no event,
 * bad coordinates and an unusable date give three different errors.
 */
#include "calendar/sky.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Sky, SunriseAndSunsetOfThePlacesOwnDay) {
  struct Row {
    const char* zone;
    CivilDate date;
    GeoPoint place;
    SolarEvent event;
    Result<std::int64_t> millis;
  };
  using enum SolarEvent;
  // NaN compares false with everything, so a check of the form `latitude > 90` alone would let
  // that row through.
  const Row rows[] = {
      {"UTC", {2026, 3, 20}, {0, 0}, Sunrise, 1773986650000},
      {"Europe/London", {2026, 6, 21}, {51.5, -0.125}, Sunrise, 1782013387000},
      {"Europe/London", {2026, 6, 21}, {51.5, -0.125}, Sunset, 1782073292000},
      {"Australia/Sydney", {2026, 12, 21}, {-33.875, 151.25}, Sunrise, 1797792028000},
      {"America/New_York", {2026, 1, 15}, {40.75, -74}, Sunset, 1768513998000},
      {"UTC", {2026, 6, 21}, {80, 0}, Sunrise, error_no_value()},
      {"UTC", {2026, 6, 21}, {91, 0}, Sunrise, error_out_of_range()},
      {"UTC", {2026, 6, 21}, {NAN, 0}, Sunrise, error_out_of_range()},
      {"UTC", {-9999, 1, 1}, {0, 0}, Sunrise, error_unrecognized("solar event date")},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(solar_event_date(row.date, row.place, row.event, *TimeZone::named(row.zone)),
              row.millis)
        << row.zone << " " << int{row.date.month};
  }

  // Apia lies near 172 degrees west but keeps a clock ahead of UTC. A day chosen from the
  // longitude alone would therefore be one off, and the event must still fall on 10 June there.
  const TimeZone apia = *TimeZone::named("Pacific/Apia");
  for (SolarEvent event : {Sunrise, Sunset}) {
    const auto millis = solar_event_date({2026, 6, 10}, {-13.83, -171.77}, event, apia);
    EXPECT_EQ((ZonedTime{absl::FromUnixMillis(*millis), apia}.date()), (CivilDate{2026, 6, 10}));
  }
}

TEST(Sky, DaylightEndsAtThePoles) {
  // The London events above lie 59905 seconds apart, so the two functions agree only to within
  // seconds.
  EXPECT_EQ(daylight_seconds({2026, 6, 21}, 51.5), 59908);
  EXPECT_EQ(daylight_seconds({2026, 12, 21}, 69.65), 0);
  EXPECT_EQ(daylight_seconds({2026, 6, 21}, 69.65), 86400);
}

TEST(Sky, Moon) {
  EXPECT_EQ(moon_cycle_day({2000, 1, 6}), 30);
  EXPECT_EQ(moon_cycle_day({2000, 1, 7}), 1);
  // Six days before day 30, so counting back past the new moon of January 2000 must not give a
  // negative day.
  EXPECT_EQ(moon_cycle_day({1999, 12, 31}), 24);
  EXPECT_EQ(moon_phase_name({2000, 1, 6}), "New Moon");
  EXPECT_EQ(moon_phase_name({2000, 1, 8}), "Waxing Crescent");
  EXPECT_EQ(moon_phase_name({2000, 1, 21}), "Full Moon");
  EXPECT_EQ(moon_phase_name({2000, 2, 3}), "New Moon");
}

}  // namespace
}  // namespace calculator
