/*
 * Checks how month and weekday names, and dates written as three numbers, are turned into dates.
 * Most name tests share one English profile on the Hebrew calendar whose name lists have been
 * altered, so a match shows which list was consulted. A name first picks a month and a calendar;
 * year and day are then read in that calendar, or the next matching date is searched for from a
 * given day. The numeric cases run through one table, with an empty date where the input must be
 * refused.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "calendar/calendar_system.h"
#include "locale/locale_profile.h"

namespace calculator {
namespace {

const FixedClock kClock(absl::FromUnixSeconds(1781092800), TimeZone());  // 10 June 2026

/// A host that writes the Hebrew calendar.
LocaleProfile hebrew() {
  LocaleProfile locale = parse_locale_tag("en-IL-u-ca-hebrew");
  LocalePresentation presentation = locale.presentation;
  // Lists start at index 0 while parsed months and weekdays start at 1, so index 2 of the short
  // months is March and index 1 of the weekdays is Tuesday.
  presentation.months[0] = "Januarius";
  presentation.standalone_months[1] = "Febr";
  presentation.short_months[2] = "Mrt.";
  presentation.short_weekdays[1] = "Tue.";
  // Each pair holds the name in a common year, then in a leap year. M05L has no common name
  // because that month exists only in leap years, while M06 changes its name.
  presentation.calendar_months = {{"M01", {"Tishri", "Tishri"}},
                                  {"M05L", {std::nullopt, "Adar I"}},
                                  {"M06", {"Adar", "Adar II"}}};
  presentation.calendar_short_months = {{"M02", {"Hesh.", "Hesh."}}};
  locale.presentation_override = std::move(presentation);
  // The patterns are built last so that they can take in the names set above.
  build_locale_patterns(locale);
  return locale;
}

TEST(Names, MonthsAndWeekdaysInAnyCase) {
  const LocaleProfile german = parse_locale_tag("de");
  const LocaleProfile host = hebrew();
  EXPECT_EQ(parse_month_name(german, "MÄRZ"), 3);
  EXPECT_EQ(parse_month_name(german, "Sept."), 9);
  // The start of a name is not enough; it must be a whole name or a known abbreviation.
  EXPECT_EQ(parse_month_name(german, "septem"), std::nullopt);
  EXPECT_EQ(parse_month_name(host, "febr"), 2);
  EXPECT_EQ(parse_month_name(host, "mrt"), 3);
  // The leap mark is dropped from the number: M05L yields 5.
  EXPECT_EQ(parse_month_name(host, "adar i"), 5);
  EXPECT_EQ(parse_month_name(host, ""), std::nullopt);
  EXPECT_EQ(month_from_english_name("may"), 5);
  // This lookup expects text already in lower case, unlike parse_month_name.
  EXPECT_EQ(month_from_english_name("May"), std::nullopt);

  EXPECT_EQ(parse_weekday_name(host, "TUE."), 2);
  EXPECT_EQ(parse_weekday_name(german, "Thurs."), 4);
  EXPECT_EQ(parse_weekday_name(german, "."), std::nullopt);
  EXPECT_EQ(parse_full_weekday_name(host, "tue"), std::nullopt);
  EXPECT_EQ(parse_full_weekday_name(german, "Sunday"), 7);
  EXPECT_EQ(month_name_calendar(host, "Tishri"), host.calendar);
  EXPECT_EQ(month_name_calendar(host, "hesh."), host.calendar);
  EXPECT_EQ(month_name_calendar(host, "May"), CalendarId::Gregorian);
}

TEST(Names, DatesOfNamedMonths) {
  const LocaleProfile host = hebrew();
  const auto text = [](const Result<CivilDate>& date) {
    if (!date) return date.error().message();
    return fmt::format("{}-{:02}-{:02}", date->year, date->month, date->day);
  };
  // Tishri belongs to the host's calendar, so 5787 is read as a Hebrew year; "march" below makes
  // 2027 a Gregorian one.
  EXPECT_EQ(text(month_name_date(host, 5787, "Tishri", 1, kClock)), "2026-09-12");
  EXPECT_EQ(text(month_name_date(host, 2027, "march", 21, kClock)), "2027-03-21");
  EXPECT_EQ(text(month_name_date(host, 2027, "march", 32, kClock)),
            "Unrecognized expression near 'calendar date'");
  EXPECT_EQ(text(month_name_date(host, 2027, "marc", 21, kClock)),
            "Unrecognized expression near 'month'");
  // 5786 is a common year, 5787 the next leap year.
  EXPECT_EQ(text(month_name_date(host, 5786, "Adar II", 1, kClock)),
            "Unrecognized expression near 'calendar date'");
  // Hebrew year 5786 has no Adar I, so the search goes on into 5787.
  EXPECT_EQ(text(next_month_name_date(host, {2026, 6, 10}, "Adar I", 1)), "2027-02-08");
  // The starting day itself counts as a match; a day earlier in the month moves to the next year.
  EXPECT_EQ(text(next_month_name_date(host, {2026, 6, 10}, "june", 10)), "2026-06-10");
  EXPECT_EQ(text(next_month_name_date(host, {2026, 6, 10}, "june", 9)), "2027-06-09");
  // 2100 is not a leap year, so the search must cross more than seven years.
  EXPECT_EQ(text(next_month_name_date(host, {2097, 1, 1}, "feb", 29)), "2104-02-29");
  EXPECT_EQ(text(next_month_name_date(host, {2097, 1, 1}, "feb", 30)),
            "Unrecognized expression near 'calendar date'");
  EXPECT_EQ(text(next_month_name_date(host, {9999, 6, 10}, "june", 9)),
            "The result is out of range");
}

TEST(Names, LeapMonthsMayBeFarAway) {
  LocaleProfile chinese = parse_locale_tag("zh-CN-u-ca-chinese");
  chinese.presentation_override = chinese.presentation;
  chinese.presentation_override->calendar_months = {{"M11L", {std::nullopt, "eleventh"}}};
  build_locale_patterns(chinese);
  EXPECT_EQ(next_month_name_date(chinese, {2026, 6, 10}, "eleventh", 29), (CivilDate{2034, 1, 19}));
  // A leap eleventh month with 30 days is so rare that the search has to reach over 4,000 years
  // ahead.
  EXPECT_EQ(next_month_name_date(chinese, {2026, 6, 10}, "eleventh", 30), (CivilDate{6308, 1, 20}));
}

TEST(NumericDates, StyleAndCalendarOrderTheNumbers) {
  struct Case {
    DateStyle style;
    CalendarId calendar;
    NumericDateParts parts;
    std::optional<CivilDate> date;
  };
  using enum DateStyle;
  const Case cases[] = {
      {MonthDay, CalendarId::Gregorian, {3, 4, 2025, '/'}, CivilDate{2025, 3, 4}},
      {DayMonth, CalendarId::Gregorian, {3, 4, 2025, '/'}, CivilDate{2025, 4, 3}},
      {MonthDay, CalendarId::Gregorian, {13, 4, 2025, '/'}, CivilDate{2025, 4, 13}},
      {MonthDay, CalendarId::Gregorian, {3, 4, 2025, '.'}, CivilDate{2025, 4, 3}},
      {DayMonth, CalendarId::Gregorian, {2025, 3, 4, '-'}, CivilDate{2025, 3, 4}},
      {MonthDay, CalendarId::Gregorian, {3, 4, 25, '/', true}, CivilDate{2025, 3, 4}},
      {MonthDay, CalendarId::Gregorian, {3, 4, 75, '/', true}, CivilDate{1975, 3, 4}},
      {YearMonthDay, CalendarId::Gregorian, {24, 6, 5, '/', true, true}, CivilDate{2024, 6, 5}},
      {YearMonthDay, CalendarId::Gregorian, {3, 4, 75, '/', true, true}, CivilDate{1975, 4, 3}},
      {MonthDay, CalendarId::Gregorian, {3, 4, 999, '/'}, std::nullopt},
      {MonthDay, CalendarId::Gregorian, {5, 6, 3001, '/'}, std::nullopt},
      {MonthDay, CalendarId::Gregorian, {2, 30, 2025, '/'}, std::nullopt},
      {YearMonthDay, CalendarId::Japanese, {7, 5, 3, '/'}, CivilDate{2025, 5, 3}},
      {YearMonthDay, CalendarId::Roc, {113, 5, 3, '/'}, CivilDate{2024, 5, 3}},
  };
  for (const Case& c : cases) {
    const auto read = date_from_numeric_parts(c.style, c.calendar, c.parts, kClock);
    EXPECT_EQ(read ? std::optional(read->date) : std::nullopt, c.date)
        << c.parts.first << c.parts.separator << c.parts.second << c.parts.separator
        << c.parts.third;
  }
}

}  // namespace
}  // namespace calculator
