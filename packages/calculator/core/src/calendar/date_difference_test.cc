/*
 * Checks the counts, spans and range ordering with fixed clocks, so that no result depends on when
 * the tests run. Tables hold the inputs beside the expected values, and dates given in reverse
 * order are among them.
 */
#include "calendar/date_difference.h"

#include <gtest/gtest.h>

#include "calendar/calendar_system.h"
#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

const FixedClock kClock(absl::FromUnixSeconds(1781092800), TimeZone());  // 2026-06-10 12:00

// The parsed value is dereferenced unchecked, so each text passed in must be a valid decimal.
Quantity quantity(std::string_view value, UnitRow unit) {
  return {*Decimal::parse(value), {.row = unit}};
}

TEST(DateDifference, WithAndWithoutTheLastDay) {
  struct Row {
    CivilDate start;
    CivilDate end;
    UnitRow unit;
    const char* without;
    const char* with;
  };
  // Each row gives the count without and with the last day. From 1 to 14 January there are 13
  // days, or 13/7 weeks, and with the last day 14/7, exactly 2. Reversed dates still move the end
  // forward, so -2 days becomes -1.
  const Row rows[] = {
      {{2026, 5, 1}, {2026, 5, 3}, "days"_unit, "2", "3"},
      {{2026, 5, 1}, {2026, 5, 3}, "hours"_unit, "48", "72"},
      {{2026, 5, 3}, {2026, 5, 1}, "days"_unit, "-2", "-1"},
      {{2024, 1, 1}, {2024, 1, 14}, "weeks"_unit, "1.8571428571428571428571428571", "2"},
      {{2026, 6, 12}, {2026, 6, 15}, "weekdays"_unit, "1", "2"},
      {{2026, 6, 15}, {2026, 6, 12}, "weekdays"_unit, "-1", "0"},
      {{2024, 1, 1}, {2024, 12, 31}, "months"_unit, "11.985646522515862748721739666", "12"},
      {{2024, 1, 1}, {2025, 6, 30}, "years"_unit, "1.4928232612579313743608698331", "1.5"},
  };
  for (const Row& row : rows) {
    const auto without =
        duration_in_calendar_units(row.start, row.end, row.unit, CalendarId::Gregorian);
    const auto with =
        calendar_duration_between(row.start, row.end, row.unit, CalendarId::Gregorian);
    EXPECT_EQ(without, quantity(row.without, row.unit)) << row.without;
    EXPECT_EQ(with, quantity(row.with, row.unit)) << row.with;
  }
  EXPECT_EQ(
      duration_in_calendar_units({2024, 1, 1}, {2024, 1, 2}, "minutes"_unit, CalendarId::Gregorian),
      error_unrecognized("minutes"));
  // The end cannot be moved one day past 31 December 9999, so the error comes before any counting.
  EXPECT_EQ(
      calendar_duration_between({2024, 1, 1}, {9999, 12, 31}, "days"_unit, CalendarId::Gregorian),
      error_out_of_range());
}

TEST(DateDifference, RestOfToday) {
  EXPECT_EQ(remaining_until_end_of(kClock.today(), "hours"_unit, kClock),
            quantity("12", "hours"_unit));
  EXPECT_EQ(remaining_until_end_of(kClock.today(), "days"_unit, kClock),
            quantity("0.5", "days"_unit));
  // Clocks go forward at two.
  const TimeZone new_york = *TimeZone::named("America/New_York");
  // Midnight at the start of 8 March 2026 in New York. The whole day lies ahead, but it has only
  // 23 hours.
  const FixedClock short_day(absl::FromUnixSeconds(1772946000), new_york);
  EXPECT_EQ(remaining_until_end_of(short_day.today(), "hours"_unit, short_day),
            quantity("23", "hours"_unit));
}

TEST(DateDifference, MonthsDaysAndSeconds) {
  const auto at = [](CivilDate date, std::uint8_t hour) {
    return DateValue{
        .time_of_day = TimeOfDay{hour}, .date = date, .display = DateDisplay::DateTime};
  };
  struct Row {
    DateValue first;
    DateValue second;
    CalendarSpan span;
  };
  // The span's fields are total seconds, remaining seconds, years, months and days. The first two
  // rows swap the dates and expect the same span. The last two show an end time one hour earlier
  // than the start time: up to 1 June no month is complete, while up to 2 June one month and 23
  // hours have passed.
  const Row rows[] = {
      {{.date = {2026, 1, 31}}, {.date = {2026, 3, 1}}, {29 * 86400, 0, 0, 1, 1}},
      {{.date = {2026, 3, 1}}, {.date = {2026, 1, 31}}, {29 * 86400, 0, 0, 1, 1}},
      {at({2026, 5, 1}, 9), at({2026, 6, 1}, 8), {31 * 86400 - 3600, 30 * 86400 + 82800, 0, 0, 0}},
      {at({2026, 5, 1}, 9), at({2026, 6, 2}, 8), {32 * 86400 - 3600, 82800, 0, 1, 0}},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(calendar_difference(row.first, row.second, CalendarId::Gregorian, kClock), row.span);
  }
  // A time of today alone gives no span, even though its date is filled in.
  const DateValue now{.date = {2026, 5, 1}, .time_if_today = true};
  EXPECT_EQ(calendar_difference(now, rows[0].second, CalendarId::Gregorian, kClock), std::nullopt);
}

TEST(DateDifference, RangesRunForward) {
  const DateValue monday{.date = {2026, 6, 15}, .coming_weekday = true};
  const DateValue friday{.date = {2026, 6, 12}, .coming_weekday = true};
  // Friday 12 June lies before Monday 15 June, so the second end moves to the following Friday. In
  // the reverse order nothing has to move.
  EXPECT_EQ(order_date_range(monday, friday)->second.date, (CivilDate{2026, 6, 19}));
  EXPECT_EQ(order_date_range(friday, monday), std::pair(friday, monday));

  const DateValue december{.date = {2026, 12, 20}, .inferred_year = false};
  const DateValue january{.date = {2026, 1, 5}, .inferred_year = false};
  const DateValue january_2026{.date = {2026, 1, 5}};
  // The January whose year was inferred rolls forward to 2027. When January 2026 is fixed,
  // December rolls back to 2025 instead.
  EXPECT_EQ(order_date_range(december, january)->second.date, (CivilDate{2027, 1, 5}));
  EXPECT_EQ(order_date_range(december, january_2026)->first.date, (CivilDate{2025, 12, 20}));
}

}  // namespace
}  // namespace calculator
