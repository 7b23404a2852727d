/*
 * Checks how civil dates turn into the fields of a calendar and back, how years and months are
 * added and counted, and how years that were left out are filled in. Most tests are tables whose
 * rows name a calendar by its text identifier, so they also pass through the identifier lookup.
 * Expected failures come in two kinds: a date that the calendar does not have, and one outside of
 * the supported range.
 */
#include "calendar/calendar_system.h"

#include <gtest/gtest.h>

#include "calendar/calendar_year.h"

namespace calculator {
namespace {

// Unknown text gives the Gregorian calendar and no error, so a misspelt identifier in a table
// below would quietly test the wrong calendar.
CalendarId calendar(std::string_view identifier) {
  return calendar_kind_from_identifier(identifier);
}

TEST(CalendarSystem, Identifiers) {
  EXPECT_EQ(calendar("islamic-rgsa"), CalendarId::IslamicSighted);
  EXPECT_EQ(calendar("islamic"), CalendarId::IslamicSighted);
  EXPECT_EQ(calendar("roc"), CalendarId::Roc);
  for (const char* other : {"Gregory", "", "julian", "gregory"}) {
    EXPECT_EQ(calendar(other), CalendarId::Gregorian);
  }
}

TEST(CalendarSystem, DatesOfEveryCalendar) {
  struct Row {
    const char* calendar;
    CivilDate date;
    int year;
    const char* month;
    int day;
    const char* era;
    int year_of_era;
  };
  // Years count on through zero while years of an era stay positive: Gregorian year -1 is 2 bce,
  // and Ethiopic year -7 is 5500 - 7 = 5493 in era aa. Chinese and Korean years have no era; their
  // last number is the place in the cycle of sixty, for 2023 (2023 - 4) % 60 + 1 = 40.
  const Row rows[] = {
      {"buddhist", {2024, 2, 29}, 2567, "M02", 29, "be", 2567},
      {"chinese", {2023, 3, 22}, 2023, "M02L", 1, "", 40},
      {"chinese", {2027, 2, 6}, 2027, "M01", 1, "", 44},
      {"chinese", {1899, 2, 10}, 1899, "M01", 1, "", 36},
      {"dangi", {2024, 9, 17}, 2024, "M08", 15, "", 41},
      {"coptic", {2024, 9, 11}, 1741, "M01", 1, "am", 1741},
      {"ethiopic", {2023, 9, 11}, 2015, "M13", 6, "am", 2015},
      {"ethiopic", {1, 1, 1}, -7, "M05", 8, "aa", 5493},
      {"ethioaa", {2023, 9, 12}, 7516, "M01", 1, "aa", 7516},
      {"gregory", {-1, 1, 15}, -1, "M01", 15, "bce", 2},
      {"hebrew", {2024, 2, 10}, 5784, "M05L", 1, "am", 5784},
      {"hebrew", {2024, 3, 11}, 5784, "M06", 1, "am", 5784},
      {"hebrew", {2025, 9, 23}, 5786, "M01", 1, "am", 5786},
      {"indian", {2024, 3, 21}, 1946, "M01", 1, "shaka", 1946},
      {"islamic-civil", {622, 7, 18}, 0, "M12", 29, "bh", 1},
      {"islamic-umalqura", {2024, 3, 11}, 1445, "M09", 1, "ah", 1445},
      {"japanese", {2019, 4, 30}, 2019, "M04", 30, "heisei", 31},
      {"japanese", {2019, 5, 1}, 2019, "M05", 1, "reiwa", 1},
      {"persian", {2025, 3, 20}, 1403, "M12", 30, "ap", 1403},
      {"roc", {1911, 12, 31}, 0, "M12", 31, "broc", 1},
  };
  for (const Row& row : rows) {
    const CalendarDate date = to_calendar_date(row.date, calendar(row.calendar));
    EXPECT_EQ(std::tuple(date.year, date.month_code.text(), date.day, date.era, date.year_of_era),
              std::tuple(row.year, row.month, row.day, row.era, row.year_of_era))
        << row.calendar << row.date.year;
    // The way back by month code: the L is needed, since M05 and M05L of one Hebrew year are
    // different months.
    EXPECT_EQ(calendar_date_from_code(calendar(row.calendar), row.year, row.month, row.day),
              row.date);
    // The way back by month number. M05L and M06 of Hebrew 5784 are both tested on day 1, so the
    // two months must have different numbers for both rows to return to their dates.
    EXPECT_EQ(calendar_date_from_fields(calendar(row.calendar), date.year, date.month, date.day),
              row.date);
  }
}

/// Each year ends where the next one starts, also where a table ends and a rule goes on.
TEST(CalendarSystem, YearsLeaveNoGaps) {
  // Casting works because the ids run from 0 without holes up to Roc; an id added after Roc needs
  // a new bound here.
  for (int number = 0; number <= static_cast<int>(CalendarId::Roc); ++number) {
    const auto id = static_cast<CalendarId>(number);
    // These numbers are years in each calendar's own count, and each is compared with the year
    // after it.
    for (int year : {1299, 1600, 1899, 2102}) {
      const CalendarYear shape = calendar_year(id, year);
      // The first day plus the length is the day after the year. `calendar_year_at` walks from
      // year to year until the day lies inside one, and with a gap it could stop at a year that
      // does not hold the day.
      ASSERT_EQ(shape.first_day + shape.length(), calendar_year(id, year + 1).first_day)
          << number << " " << year;
    }
  }
}

TEST(CalendarSystem, DatesThatDoNotExist) {
  const auto no_date = error_unrecognized("calendar date");
  EXPECT_EQ(calendar_date_from_fields(CalendarId::Gregorian, 2023, 2, 29), no_date);
  EXPECT_EQ(calendar_date_from_fields(CalendarId::Gregorian, 2023, 13, 1), no_date);
  // A negative day and a year past 9999 are out of range, while a 29 February or a month 13 that
  // is merely missing gives `no_date`.
  EXPECT_EQ(calendar_date_from_fields(CalendarId::Gregorian, 2023, 2, -1), error_out_of_range());
  EXPECT_EQ(calendar_date_from_fields(CalendarId::Gregorian, 10000, 1, 1), error_out_of_range());
  EXPECT_EQ(calendar_date_from_fields(CalendarId::Gregorian, INT_MAX, 1, 1), error_out_of_range());
  // Hebrew 5785 is a common year without M05L. In the Chinese year 2023 the repeated month is the
  // second, so M03L is missing, and "M2" is no code since codes have two digits.
  EXPECT_EQ(calendar_date_from_code(calendar("hebrew"), 5785, "M05L", 1), no_date);
  EXPECT_EQ(calendar_date_from_code(calendar("chinese"), 2023, "M03L", 1), no_date);
  EXPECT_EQ(calendar_date_from_code(calendar("chinese"), 2023, "M2", 1), no_date);
}

TEST(CalendarSystem, YearsAndMonthsAreAdded) {
  struct Row {
    CivilDate date;
    const char* calendar;
    std::int64_t years;
    std::int64_t months;
    // Holds a date or an error, so that failing rows fit into the same table.
    Result<CivilDate> result;
  };
  // The day is cut to the length of the month only once, at the end: 29 February 2024 plus a year
  // and a month is 29 March, not 28 March by way of 28 February. A leap month missing from the
  // target year is replaced: Hebrew M05L becomes M06, Chinese M02L becomes M02. Twelve months from
  // M05L end earlier, in M05, because Hebrew 5784 has thirteen.
  const Row rows[] = {
      {{2024, 1, 31}, "gregory", 0, 1, CivilDate{2024, 2, 29}},
      {{2024, 2, 29}, "gregory", 1, 0, CivilDate{2025, 2, 28}},
      {{2024, 2, 29}, "gregory", 1, 1, CivilDate{2025, 3, 29}},
      {{2024, 1, 15}, "gregory", 0, -1, CivilDate{2023, 12, 15}},
      {{2024, 2, 10}, "hebrew", 0, 1, CivilDate{2024, 3, 11}},
      {{2024, 2, 10}, "hebrew", 0, 12, CivilDate{2025, 1, 30}},
      {{2024, 2, 10}, "hebrew", 1, 0, CivilDate{2025, 3, 1}},
      {{2025, 3, 20}, "persian", 1, 0, CivilDate{2026, 3, 20}},
      {{2025, 6, 25}, "chinese", 0, 1, CivilDate{2025, 7, 25}},
      {{2025, 6, 25}, "chinese", 0, 2, CivilDate{2025, 8, 23}},
      {{2023, 3, 22}, "chinese", 1, 0, CivilDate{2024, 3, 10}},
      {{2024, 9, 6}, "coptic", 0, 1, CivilDate{2024, 9, 11}},
      {{2024, 3, 11}, "islamic-umalqura", 0, 1, CivilDate{2024, 4, 10}},
      {{2024, 1, 1}, "gregory", 7976, 0, error_out_of_range()},
      {{2024, 1, 1}, "gregory", INT64_MIN, 0, error_out_of_range()},
      {{2024, 1, 1}, "chinese", 0, INT64_MAX, error_out_of_range()},
      {{2024, 1, 1}, "chinese", 0, 200000, error_out_of_range()},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(add_calendar_years_months(row.date, calendar(row.calendar), row.years, row.months),
              row.result)
        << row.calendar << " " << row.years << " " << row.months;
  }
}

TEST(CalendarSystem, MonthsCountWhenTheirDayIsReached) {
  struct Row {
    const char* calendar;
    CivilDate from;
    CivilDate to;
    int months;
    int years;
  };
  // Counting is stricter than adding. 31 January plus a month is 29 February, yet the count
  // between them is 0 because day 31 was not reached. Backwards, an unfinished month is dropped
  // too, which gives -11. The last row has 424 * 12 = 5088 months and 156 leap months.
  const Row rows[] = {
      {"gregory", {2024, 3, 15}, {2024, 1, 15}, -2, 0},
      {"gregory", {2020, 6, 1}, {2024, 5, 31}, 47, 3},
      {"gregory", {2024, 1, 31}, {2024, 2, 29}, 0, 0},
      {"gregory", {2024, 2, 29}, {2025, 2, 28}, 11, 0},
      {"gregory", {2025, 3, 1}, {2024, 3, 2}, -11, 0},
      {"hebrew", {2024, 2, 10}, {2025, 3, 1}, 13, 1},
      {"chinese", {2023, 1, 22}, {2024, 2, 10}, 13, 1},
      {"chinese", {1600, 2, 14}, {2024, 2, 10}, 5244, 424},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(calendar_months_between(row.from, row.to, calendar(row.calendar)), row.months)
        << row.calendar << row.from.year;
    // Years can't be had from months by dividing by 12: 5244 / 12 is 437, but only 424 years have
    // passed.
    EXPECT_EQ(calendar_years_between(row.from, row.to, calendar(row.calendar)), row.years)
        << row.calendar << row.from.year;
  }
}

TEST(CalendarSystem, JapaneseYearsBelow1000AreOfTodaysEra) {
  // The clock stands in June 2026, in the era reiwa, whose year 1 is 2019; year 7 is therefore
  // 2018 + 7 = 2025.
  const FixedClock clock(absl::FromUnixSeconds(1781092800), TimeZone());
  EXPECT_EQ(resolve_calendar_year(CalendarId::Japanese, 7, clock), 2025);
  EXPECT_EQ(resolve_calendar_year(CalendarId::Japanese, 1990, clock), 1990);
  EXPECT_EQ(resolve_calendar_year(CalendarId::Gregorian, 7, clock), 7);
}

TEST(CalendarSystem, WeekOfMonth) {
  // In these cases the week is the number of Mondays in the month up to the day, but at least 1.
  // May 2024 starts on a Wednesday, so the days before Monday the 6th share week 1 with the seven
  // that follow.
  EXPECT_EQ(week_of_month({2024, 5, 1}, CalendarId::Gregorian), 1);
  EXPECT_EQ(week_of_month({2024, 5, 12}, CalendarId::Gregorian), 1);
  EXPECT_EQ(week_of_month({2024, 5, 13}, CalendarId::Gregorian), 2);
  EXPECT_EQ(week_of_month({2024, 7, 31}, CalendarId::Gregorian), 5);
}

TEST(CalendarSystem, InferredYearsRollToTheReference) {
  const DateValue leap_day{.date = {2024, 2, 29}, .inferred_year = false};
  EXPECT_EQ(roll_inferred_year_forward(leap_day, {2025, 6, 1})->date, (CivilDate{2028, 2, 29}));
  EXPECT_EQ(roll_inferred_year_back(leap_day, {2023, 6, 1})->date, (CivilDate{2020, 2, 29}));
  // The next 29 February would lie after the year 9999, so there is no date to roll to.
  EXPECT_EQ(roll_inferred_year_forward(leap_day, {9999, 6, 1}), error_out_of_range());
  DateValue only_forward = leap_day;
  only_forward.inferred_year = true;
  // A value whose year was inferred is left as it is when rolling back.
  EXPECT_EQ(roll_inferred_year_back(only_forward, {2023, 6, 1}), only_forward);
  // The first day of Chinese M02L. Rolling goes on to a year that has this leap month again, 19
  // years later, and does not settle for a plain M02.
  const DateValue leap_month{
      .date = {2023, 3, 22}, .inferred_year = true, .calendar = CalendarId::Chinese};
  EXPECT_EQ(roll_inferred_year_forward(leap_month, {2024, 1, 1})->date, (CivilDate{2042, 3, 22}));
}

}  // namespace
}  // namespace calculator
