/*
 * Checks how a date comes out in both kinds of pattern, letters such as "yyyy" and placeholders
 * such as "{year}". The tests take a profile from parse_locale_tag, change its fields where needed
 * and compare the text. Formatting reads the profile at each call, so hour cycle and calendar may
 * change between two calls.
 */
#include <gtest/gtest.h>

#include "calendar/calendar_system.h"
#include "locale/locale_profile.h"

namespace calculator {
namespace {

TEST(DatePatterns, LettersByTheirNumber) {
  const LocaleProfile locale = parse_locale_tag("de-US");
  const std::pair<const char*, const char*> cases[] = {
      {"yyyy-MM-dd", "0987-03-05"},           {"y yy M d", "987 87 3 5"},
      {"EEE, MMM d", "Mon, Mar 5"},           {"EEEE MMMM", "Monday März"},
      {"'T'H:mm:ss h a", "'T'0:07:00 12 AM"}, {"é", "é"},
  };
  // Year 987 has three digits, so "yyyy" must pad it to 0987, and "yy" keeps the last two, 87.
  // Hour 0 is 0 with "H" and 12 with "h".
  const DateValue date{.time_of_day = TimeOfDay{.minute = 7}, .date = {987, 3, 5}};
  for (const auto& [pattern, text] : cases) {
    EXPECT_EQ(format_date_pattern(date, pattern, locale), text);
  }
}

TEST(DatePatterns, HourCyclesOfTheHost) {
  const DateValue midnight{.time_of_day = TimeOfDay{}, .date = {2026, 6, 10}};
  const DateValue noon{.time_of_day = TimeOfDay{.hour = 12}, .date = {2026, 6, 10}};
  LocaleProfile locale = parse_locale_tag("en-US");
  const auto show = [&](const char* hour_cycle, bool pad) {
    locale.presentation.hour_cycle = hour_cycle;
    locale.presentation.pad_hour = pad;
    const std::string_view pattern = "{hour}:{minute} {dayPeriod}";
    return format_presentation_pattern(midnight, pattern, locale) + ", " +
           format_presentation_pattern(noon, pattern, locale);
  };
  // h11 counts from 0 to 11, so noon is 00 too, while h24 writes midnight as 24. AM and PM follow
  // the hour itself under each cycle.
  EXPECT_EQ(show("h11", true), "00:00 AM, 00:00 PM");
  EXPECT_EQ(show("h12", true), "12:00 AM, 12:00 PM");
  EXPECT_EQ(show("h23", false), "0:00 AM, 12:00 PM");
  EXPECT_EQ(show("h24", false), "24:00 AM, 12:00 PM");
}

TEST(DatePatterns, OtherCalendars) {
  LocaleProfile locale = parse_locale_tag("en-u-x-ca");
  locale.presentation_override = locale.presentation;
  LocalePresentation& host = *locale.presentation_override;
  host.calendar_months = {{"M05L", {std::nullopt, "Adar I"}}, {"M06", {"Adar", "Adar II"}}};
  host.calendar_short_months = {{"M06", {"Ad", "Ad2"}}};
  host.calendar_month_year_months = {{"M06", {"adar", "adar II"}}};
  host.eras = {{"am", "A.M."}};
  host.year_names = {{"43", "bing-wu"}};
  const DateValue before_christ{.date = {-974, 6, 10}};
  // Year 0 is the first before the era, so -974 is number 1 + 974 = 975. Without an era in the
  // pattern the signed year stays.
  EXPECT_EQ(format_presentation_pattern(before_christ, "{year} {era}", locale), "975 bce");
  EXPECT_EQ(format_presentation_pattern(before_christ, "{year}", locale), "-974");
  const std::string_view pattern = "{day} {month} {year} {era}{yearName} {relatedYear} {x} {";

  locale.calendar = calendar_kind_from_identifier("hebrew");
  const DateValue leap{.date = {2027, 3, 10}};
  // In leap year 5787 the month M05L is the sixth, so M06 is number 7 and takes its leap name.
  // Unknown placeholders and a lone brace stay as written.
  EXPECT_EQ(format_presentation_pattern(leap, pattern, locale), "1 Adar II 5787 A.M. 5787 {x} {");
  EXPECT_EQ(format_date_pattern(leap, "MMMM MMM M", locale), "Adar II Ad2 7");
  const DateValue month{.date = {2026, 2, 18}, .display = DateDisplay::MonthYear};
  EXPECT_EQ(format_presentation_pattern(month, pattern, locale), "1 adar 5786 A.M. 5786 {x} {");

  locale.calendar = calendar_kind_from_identifier("chinese");
  // The key 43 is the year's place in the cycle of sixty: (2026 - 4) mod 60 + 1. The host names no
  // M01, so the plain month list gives January.
  EXPECT_EQ(format_presentation_pattern({.date = {2026, 2, 17}}, pattern, locale),
            "1 January 2026 bing-wu 2026 {x} {");
}

}  // namespace
}  // namespace calculator
