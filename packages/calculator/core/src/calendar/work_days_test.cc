/*
 * Tests adding and counting work days around the weekend of 13 June 2026, where an error of one
 * day changes the result.
 */
#include "calendar/work_days.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

constexpr CivilDate kFriday{2026, 6, 12};
constexpr CivilDate kSaturday{2026, 6, 13};
constexpr CivilDate kMonday{2026, 6, 15};

TEST(WorkDays, AreAddedInBothDirections) {
  EXPECT_EQ(add_weekdays(kSaturday, 0), kSaturday);
  EXPECT_EQ(add_weekdays(kSaturday, 1), kMonday);
  EXPECT_EQ(add_weekdays(kFriday, 1), kMonday);
  EXPECT_EQ(add_weekdays(kMonday, -1), kFriday);
  EXPECT_EQ(add_weekdays(kMonday, 5), (CivilDate{2026, 6, 22}));
  EXPECT_EQ(add_weekdays({2026, 6, 10}, 10), (CivilDate{2026, 6, 24}));
  // The date itself runs out here, while the count below fails the limit check before any date is
  // computed.
  EXPECT_EQ(add_weekdays({9999, 12, 31}, 1), error_out_of_range());
  EXPECT_EQ(add_weekdays(kMonday, INT64_MIN), error_out_of_range());
}

TEST(WorkDays, AreCountedBetweenDates) {
  EXPECT_EQ(weekdays_in_range(kSaturday, {2026, 6, 14}), 0);
  EXPECT_EQ(weekdays_in_range(kFriday, kMonday), 2);
  EXPECT_EQ(weekdays_in_range(kMonday, {2026, 6, 21}), 5);
  EXPECT_EQ(weekdays_in_range(kMonday, kFriday), 0);
  // Monday to Monday holds six work days, and the later one is left out. Swapping the dates
  // changes only the sign, and `include_later` brings the sixth back.
  EXPECT_EQ(workdays_count({2024, 1, 1}, {2024, 1, 8}), 5);
  EXPECT_EQ(workdays_count({2024, 1, 8}, {2024, 1, 1}), -5);
  EXPECT_EQ(workdays_count({2024, 1, 8}, {2024, 1, 1}, true), -6);
  EXPECT_EQ(workdays_count(kFriday, kSaturday), 1);
  // Today is later than the start, so only Monday the 15th remains.
  EXPECT_EQ(weekdays_left(kSaturday, {2026, 6, 1}, kMonday), 1);
  EXPECT_EQ(weekdays_left(kMonday, {2026, 6, 1}, kFriday), 0);
}

}  // namespace
}  // namespace calculator
