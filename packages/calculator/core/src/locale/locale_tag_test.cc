/*
 * Checks the fields that parse_locale_tag fills from a tag, with no presentation from a host. Two
 * table tests parse each tag and compare the profile field by field, one for regional settings and
 * keywords, the other for number formats. The last test looks at the patterns and day periods that
 * the parser builds at its end.
 */
#include <gtest/gtest.h>

#include "locale/locale_profile.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

TEST(LocaleTag, RegionsAndKeywordsDecide) {
  struct Case {
    std::string_view tag;
    std::string_view locale_id;
    std::string_view currency;
    Weekday first_weekday;
    MeasurementSystem system;
    UnitRow temperature;
    DateStyle date_style;
    bool hour_cycle_24;
    bool euro_after;
  };
  using enum MeasurementSystem;
  using enum DateStyle;
  constexpr UnitRow kCelsius = "celsius"_unit;
  constexpr UnitRow kFahrenheit = "fahrenheit"_unit;
  // "en-FR" and "en-FR-u-rg-frzzzz" name the same region, but the explicit override puts the euro
  // sign after the amount. "fahrenheit" has ten letters, matches no unit and leaves Celsius, while
  // "fahrenhe" counts. Keys behind "-x-" are private and change nothing. In "hc-h23-hc-fw" the
  // second "hc" has no value, as "fw" is itself a key, so h23 stays.
  const Case cases[] = {
      {"en-US", "en-us", "USD", 7, UsSystem, kFahrenheit, MonthDay, false, false},
      {"en_US.UTF-8", "en-us", "USD", 7, UsSystem, kFahrenheit, MonthDay, false, false},
      {"de_DE@euro", "de-de", "EUR", 1, Metric, kCelsius, DottedDayMonth, true, true},
      {"en", "en-", "USD", 1, Metric, kCelsius, MonthDay, true, false},
      {"de-CH", "de-ch", "CHF", 1, Metric, kCelsius, DottedDayMonth, true, false},
      {"zh-Hant-TW", "zh-tw", "TWD", 7, Metric, kCelsius, YearMonthDay, true, false},
      {"ar-EG", "ar-eg", "EGP", 6, Metric, kCelsius, MonthDay, true, false},
      {"en-FR", "en-fr", "EUR", 1, Metric, kCelsius, DayMonth, true, false},
      {"en-FR-u-rg-frzzzz", "en-fr", "EUR", 1, Metric, kCelsius, DayMonth, true, true},
      {"en-US-u-rg-gbzzzz", "en-gb", "GBP", 1, UkSystem, kCelsius, DayMonth, true, false},
      {"en-GB-u-mu-fahrenhe", "en-gb", "GBP", 1, UkSystem, kFahrenheit, DayMonth, true, false},
      {"en-GB-u-mu-fahrenheit", "en-gb", "GBP", 1, UkSystem, kCelsius, DayMonth, true, false},
      {"en-GB-u-cu-euro-fw-sun-hc-h12-ms-ussystem", "en-gb", "EURO", 7, UsSystem, kFahrenheit,
       DayMonth, false, false},
      {"en-US-u-hc-x-cu-eur", "en-us", "USD", 7, UsSystem, kFahrenheit, MonthDay, false, false},
      {"en-US-u-hc-h23-hc-fw", "en-us", "USD", 7, UsSystem, kFahrenheit, MonthDay, true, false},
      {"de-AT-x-foo-u-cu-usd", "de-at", "EUR", 1, Metric, kCelsius, DottedDayMonth, true, false},
      {"", "-", "USD", 1, Metric, kCelsius, MonthDay, true, false},
  };
  for (const Case& c : cases) {
    const LocaleProfile locale = parse_locale_tag(c.tag);
    // Adds the tag to failure messages, as all cases share the same expectations.
    SCOPED_TRACE(c.tag);
    EXPECT_EQ(locale.locale_id, c.locale_id);
    EXPECT_EQ(locale.currency_code, c.currency);
    EXPECT_EQ(locale.first_weekday, c.first_weekday);
    EXPECT_EQ(locale.measurement_system, c.system);
    EXPECT_EQ(locale.temperature_unit, c.temperature);
    EXPECT_EQ(locale.date_style, c.date_style);
    EXPECT_EQ(locale.hour_cycle_24, c.hour_cycle_24);
    EXPECT_EQ(locale.euro_symbol_after, c.euro_after);
  }
}

TEST(LocaleTag, NumberFormatComesFromTheRegionElseFromTheLanguage) {
  struct Case {
    std::string_view tag;
    std::string_view grouping;
    char32_t decimal;
    std::u32string_view input_grouping;
    std::size_t minimum_digits;
  };
  // The output separator is one character, but input may accept more: "de-CH" writes the plain
  // apostrophe and also lists U+2019. "es" and "es-AR" differ just in the minimum of digits, 2
  // against 1.
  const Case cases[] = {
      {"en-US", ",", U'.', U",", 1},
      {"de-CH", "'", U'.', U"'\u2019", 1},
      {"en-FR", "\u202F", U',', U" \u00A0\u202F", 1},
      {"de-LU", ".", U',', U".", 1},
      {"es", ".", U',', U".", 2},
      {"es-AR", ".", U',', U".", 1},
      {"es-MX", ",", U'.', U",", 1},
  };
  for (const Case& c : cases) {
    const LocaleProfile locale = parse_locale_tag(c.tag);
    SCOPED_TRACE(c.tag);
    EXPECT_EQ(locale.grouping_separator, c.grouping);
    EXPECT_EQ(locale.decimal_separator, c.decimal);
    EXPECT_EQ(locale.decimal_comma, c.decimal == U',');
    EXPECT_EQ(locale.input_grouping_separators, c.input_grouping);
    EXPECT_EQ(locale.minimum_grouping_digits, c.minimum_digits);
  }
}

TEST(LocaleTag, PatternsFollowDateStyleAndClock) {
  const LocalePresentation american = parse_locale_tag("en-US").presentation;
  EXPECT_EQ(american.date_time, "{month} {day}, {year} at {hour}:{minute} {dayPeriod}");
  // Hour 11 is the last of AM and hour 12 the first of PM, so the joined text checks the place
  // where they change.
  EXPECT_EQ(american.day_periods[11] + american.day_periods[12], "AMPM");
  EXPECT_FALSE(american.pad_hour);

  // No region is given, so the language decides the dotted date, and the clock has 24 hours
  // because the region is not "us".
  const LocalePresentation german = parse_locale_tag("de").presentation;
  EXPECT_EQ(german.date_time_seconds, "{day}. {month} {year} at {hour}:{minute}:{second}");
  EXPECT_EQ(german.months[2], "März");
  EXPECT_TRUE(german.pad_hour);
}

}  // namespace
}  // namespace calculator
