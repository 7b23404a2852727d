/*
 * Checks date arithmetic at its edges: leap days, the first and last date, weeks that cross a new
 * year, and steps back to a weekday.
 */
#include "time/civil.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Civil, AddingDaysStopsAtTheFirstAndLastYear) {
  // The distance from the first date to the last, so this step must just succeed, while one more
  // day at either end fails.
  constexpr std::int64_t kAllDays = 7304483;
  EXPECT_EQ(civil_date_add_days({2024, 2, 28}, 1), (CivilDate{2024, 2, 29}));
  EXPECT_EQ(civil_date_add_days({2023, 2, 28}, 1), (CivilDate{2023, 3, 1}));
  EXPECT_EQ(civil_date_add_days({0, 3, 1}, -1), (CivilDate{0, 2, 29}));
  EXPECT_EQ(civil_date_add_days({-9999, 1, 1}, kAllDays), (CivilDate{9999, 12, 31}));
  EXPECT_EQ(civil_date_add_days({9999, 12, 31}, 1), error_out_of_range());
  EXPECT_EQ(civil_date_add_days({-9999, 1, 1}, -1), error_out_of_range());
  // Must be refused before the sum is formed, which would overflow.
  EXPECT_EQ(civil_date_add_days({2024, 1, 1}, INT64_MAX), error_out_of_range());
}

TEST(Civil, WeeksBelongToTheYearOfTheirThursday) {
  EXPECT_EQ(iso_week_number({2021, 1, 3}), 53);
  EXPECT_EQ(iso_week_number({2024, 12, 30}), 1);
  // This day is itself a Thursday, day 365, hence (365 - 1) / 7 + 1 = 53.
  EXPECT_EQ(iso_week_number({2026, 12, 31}), 53);
  EXPECT_EQ(iso_week_number({9999, 12, 31}), 52);
}

TEST(Civil, PreviousOrSameWeekday) {
  constexpr CivilDate kWednesday{2026, 6, 10};
  EXPECT_EQ(previous_or_same_weekday(kWednesday, 1), (CivilDate{2026, 6, 8}));
  EXPECT_EQ(previous_or_same_weekday(kWednesday, 3), kWednesday);
  // Thursday has not come yet in this week, so the answer lies six days back.
  EXPECT_EQ(previous_or_same_weekday(kWednesday, 4), (CivilDate{2026, 6, 4}));
}

}  // namespace
}  // namespace calculator
