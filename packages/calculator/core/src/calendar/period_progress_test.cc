/*
 * Checks each period at a fixed noon, so that every expected share contains half a day.
 */
#include "calendar/period_progress.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(PeriodProgress, IsTheShareThatIsOver) {
  absl::Time noon;
  ASSERT_TRUE(absl::ParseTime(absl::RFC3339_full, "2022-02-16T12:00:00Z", &noon, nullptr));
  const FixedClock clock(noon, TimeZone());  // a Wednesday
  const auto elapsed = [&](std::string_view period, Weekday first_weekday) {
    return period_elapsed_fraction(period, first_weekday, CalendarId::Gregorian, clock);
  };
  EXPECT_DOUBLE_EQ(*elapsed("day", 1), 0.5);
  EXPECT_DOUBLE_EQ(*elapsed("week", 1), 2.5 / 7);
  // With Sunday first, three whole days precede Wednesday instead of two.
  EXPECT_DOUBLE_EQ(*elapsed("week", 7), 0.5);
  EXPECT_DOUBLE_EQ(*elapsed("month", 1), 15.5 / 28);
  // 16 February is day 47 of the year, so 46 days and a half are over.
  EXPECT_DOUBLE_EQ(*elapsed("year", 1), 46.5 / 365);
  EXPECT_EQ(elapsed("hour", 1), error_unrecognized("percentage"));

  // Half a second past noon shows that fractions of a second are counted.
  const FixedClock later(noon + absl::Milliseconds(500), TimeZone());
  EXPECT_DOUBLE_EQ(*period_elapsed_fraction("day", 1, CalendarId::Gregorian, later),
                   43200.5 / 86400);
}

}  // namespace
}  // namespace calculator
