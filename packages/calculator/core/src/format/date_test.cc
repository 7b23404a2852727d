/*
 * Checks the wording of dates and spans against a clock stopped at noon UTC on Wednesday, June 10,
 * 2026. config_in joins that clock with a locale and, where asked, a system zone, and the tests
 * compare whole strings. The expected texts depend on that day: moving the clock changes which
 * cases count as yesterday, this week or this year.
 */
#include "format/date.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

// Must stay the day the fixed clock shows, or the cases for today lose their meaning.
constexpr CivilDate kToday{2026, 6, 10};  // a Wednesday

CalculatorConfig config_in(std::string_view locale, TimeZone zone = {}) {
  CalculatorConfig config;
  config.locale = parse_locale_tag(locale);
  config.clock = std::make_shared<FixedClock>(absl::FromUnixSeconds(1781092800), zone);  // 12:00Z
  return config;
}

TEST(FormatDate, AsShortAsTodayAllows) {
  const TimeOfDay time{.hour = 9, .minute = 30};
  const auto timed = [&](int day) {
    return DateValue{.time_of_day = time,
                     .date = {2026, 6, static_cast<std::uint8_t>(day)},
                     .display = DateDisplay::DateTime};
  };
  // Takes the value by copy, so friday and next_year can be reused with other flags.
  const auto with = [](DateValue value, bool DateValue::*flag) {
    value.*flag = true;
    return value;
  };
  const DateValue friday{.date = {2026, 6, 12}};
  const DateValue next_year{.date = {2027, 6, 12}};
  // June 14 is the Sunday that ends the current week and gets its weekday; June 15 is the next
  // Monday and falls back to the full date. Omitting the year has no effect for 2027.
  const std::pair<DateValue, const char*> cases[] = {
      {timed(9), "Yesterday at 9:30 AM"},
      {timed(10), "9:30 AM"},
      {timed(11), "Tomorrow at 9:30 AM"},
      {timed(12), "June 12, 2026 at 9:30 AM"},
      {with(timed(10), &DateValue::with_weekday), "Wednesday 9:30 AM"},
      {with(timed(14), &DateValue::weekday_only), "Sunday 9:30 AM"},
      {with(timed(15), &DateValue::weekday_only), "June 15, 2026 at 9:30 AM"},
      {{.time_of_day = time, .date = kToday, .display = DateDisplay::DateTimeSeconds},
       "June 10, 2026 at 9:30:00 AM"},
      {{.time_of_day = time, .date = kToday, .time_if_today = true}, "9:30 AM"},
      {{.time_of_day = time, .date = {2026, 6, 9}, .time_if_today = true}, "Yesterday at 9:30 AM"},
      {friday, "June 12"},
      {with(friday, &DateValue::full_date), "June 12, 2026"},
      {with(friday, &DateValue::with_weekday), "Friday, June 12"},
      {with(friday, &DateValue::weekday_only), "Friday"},
      {next_year, "June 12, 2027"},
      {with(next_year, &DateValue::year_omitted), "June 12, 2027"},
      {{.date = kToday, .display = DateDisplay::MonthYear}, "June 2026"},
  };
  const CalculatorConfig config = config_in("en-US");
  for (const auto& [value, text] : cases) EXPECT_EQ(format_date_result(value, config), text);
}

TEST(FormatDate, IsoTextsShowTheSystemsZone) {
  const CalculatorConfig config = config_in("en-US", TimeZone::fixed(-12600));
  const DateValue value{.zone = ZoneSpec::fixed(3600),
                        .time_of_day = TimeOfDay{.hour = 14, .minute = 30},
                        .date = {2024, 3, 5},
                        .iso_output = true};
  // 14:30 at +01:00 is 13:30 UTC, and 3 hours 30 minutes less is 10:00.
  EXPECT_EQ(format_date_result(value, config), "2024-03-05T10:00:00-03:30");
}

TEST(FormatDate, SpansSayTheYearOnce) {
  struct Case {
    const char* locale;
    CivilDate end;
    const char* text;
  };
  // The ends are exclusive: October 1 shows as Sep 30, and January 2, 2027 as Jan 1, which brings
  // in the second year.
  const Case cases[] = {
      {"en-US", {2026, 10, 1}, "Jul 1\u2009–\u2009Sep 30, 2026"},
      {"en-US", {2027, 1, 2}, "Jul 1, 2026\u2009–\u2009Jan 1, 2027"},
      {"en-GB", {2026, 10, 1}, "1 Jul\u2009–\u200930 Sep 2026"},
      {"de-DE", {2026, 10, 1}, "1. Jul\u2009–\u200930. Sep 2026"},
      {"ja-JP", {2026, 10, 1}, "2026 Jul 1\u2009–\u2009Sep 30"},
      {"ja-JP", {2027, 1, 2}, "2026 Jul 1\u2009–\u20092027 Jan 1"},
  };
  for (const Case& c : cases) {
    const auto text = format_date_span({.date = {2026, 7, 1}}, c.end, parse_locale_tag(c.locale));
    EXPECT_EQ(text.value_or("error"), c.text);
  }
}

}  // namespace
}  // namespace calculator
