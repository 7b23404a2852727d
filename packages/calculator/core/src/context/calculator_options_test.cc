/*
 * Pins down how the host's options turn into a configuration and its rates into decimals. Each
 * test sets a few fields, builds the outcome with make_config or rates_from_host and compares
 * single fields of it. Numbers out of range and unusable separator options fall back without an
 * error, whereas a faulty locale profile makes the whole configuration fail with a text.
 */
#include "context/calculator_options.h"

#include <limits>

#include <gtest/gtest.h>

namespace calculator {
namespace {

// Valid as it stands, which the refusal test relies on: it changes a copy, so the error can be
// traced to the change. Repeated names pass as long as there are 12 months and 7 weekdays.
LocaleProfileOptions profile() {
  LocaleProfileOptions options;
  options.decimal_separator = ",";
  options.grouping_separator = ".";
  options.date_style = "yearMonthDay";
  options.hour_cycle = "h23";
  options.month_names.assign(12, "month");
  options.weekday_names.assign(7, "day");
  return options;
}

CalculatorConfig config_of(const CalculatorOptions& options) {
  return make_config(options, nullptr).value();
}

TEST(CalculatorConfig, NumbersOutsideTheirRangeTakeTheDefault) {
  const double infinity = std::numeric_limits<double>::infinity();
  // 1e300 is finite but far above the largest decimal, about 7.9e28, so it takes the default just
  // as zero, negatives and NaN do.
  for (const double value : {0.0, -1.0, infinity, std::nan(""), 1e300}) {
    const CalculatorConfig config =
        config_of({.locale = "en-US", .rem_to_px_rate = value, .work_hours_per_day = value});
    EXPECT_EQ(config.rem_to_px_rate, 16);
    EXPECT_EQ(config.work_hours_per_day, 8);
  }
  EXPECT_EQ(config_of({.work_hours_per_day = 7.5}).work_hours_per_day, 7.5_dec);

  const CurrencyRates rates = rates_from_host(
      {{"EUR", 0.1}, {"JPY", 151.23}, {"X", infinity}, {"Y", 1e30}, {"Z", 0.0}, {"TINY", 1e-40}});
  // X and Y are left out, one infinite and the other above 2^96. Z and TINY stay, although both
  // end as zero: 1e-40 lies far below the 28th place.
  EXPECT_EQ(rates.size(), 4);
  EXPECT_EQ(rates.at("EUR").to_string(), "0.1000000000000000055511151231");
  EXPECT_EQ(rates.at("JPY").round(10), 151.23_dec);
  EXPECT_TRUE(rates.at("TINY").is_zero());
}

TEST(CalculatorConfig, TheInputModeDecidesWhatIsRecognized) {
  struct Case {
    InputMode mode;
    bool color_option;
    bool colors;
    bool stocks;
  };
  // Colors follow the option only in Calculator mode: Color has them on without it, the pickers
  // leave them off despite it. Stocks need Calculator mode, even with a fetcher present.
  const Case cases[] = {
      {InputMode::Calculator, false, false, true},     {InputMode::Calculator, true, true, true},
      {InputMode::Color, false, true, false},          {InputMode::DatePicker, true, false, false},
      {InputMode::DurationPicker, true, false, false},
  };
  for (const Case& c : cases) {
    const CalculatorConfig config = config_of(
        {.input_mode = c.mode, .color_detection = c.color_option, .has_stock_fetcher = true});
    EXPECT_EQ(config.color_detection, c.colors);
    EXPECT_EQ(config.stock_lookup, c.stocks);
  }
}

TEST(CalculatorConfig, TheProfileReplacesTheTagsConventions) {
  const LocaleProfile locale = config_of({.locale = "th-TH", .locale_profile = profile()}).locale;
  EXPECT_EQ(locale.decimal_separator, U',');
  EXPECT_TRUE(locale.decimal_comma);
  // The profile lists no input separators, so its own grouping separator is the one accepted.
  EXPECT_EQ(locale.input_grouping_separators, U".");
  EXPECT_EQ(locale.presentation.date_time, "{year} {month} {day} at {hour}:{minute}");
  EXPECT_EQ(locale.presentation.months.front(), "month");
  EXPECT_NE(locale.calendar, CalendarId::Gregorian);
}

TEST(CalculatorConfig, SeparatorOptionsCountTogether) {
  struct Case {
    std::optional<std::string> decimal;
    std::optional<std::string> grouping;
    std::string_view grouping_separator;
    std::u32string_view input_grouping;
  };
  // The first three pairs take effect, and a space or an apostrophe admits its look-alikes in the
  // input. The others leave the comma of en-US in place: one option alone, a decimal of two
  // characters, or a decimal that the grouping would accept as well.
  const Case cases[] = {
      {",", ".", ".", U"."},
      {",", "\u00A0", "\u00A0", U" \u00A0\u202F"},
      {".", "\u2019", "\u2019", U"'\u2019"},
      {",", std::nullopt, ",", U","},
      {",,", ".", ",", U","},
      {"'", "\u2019", ",", U","},
      {".", ".", ",", U","},
  };
  for (const Case& c : cases) {
    const LocaleProfile locale =
        config_of(
            {.locale = "en-US", .decimal_separator = c.decimal, .grouping_separator = c.grouping})
            .locale;
    EXPECT_EQ(locale.grouping_separator, c.grouping_separator);
    EXPECT_EQ(locale.input_grouping_separators, c.input_grouping);
    EXPECT_FALSE(locale.decimal_comma);
  }
}

TEST(CalculatorConfig, InvalidProfilesAreRefused) {
  const auto fault = [](void (*change)(LocaleProfileOptions&)) {
    CalculatorOptions options{.locale_profile = profile()};
    change(*options.locale_profile);
    const auto config = make_config(options, nullptr);
    return config ? "" : config.error();
  };
  using Options = LocaleProfileOptions;
  EXPECT_EQ(fault([](Options&) {}), "");
  // One character of four UTF-8 bytes passes, so the length is not counted in bytes.
  EXPECT_EQ(fault([](Options& o) { o.decimal_separator = "😀"; }), "");
  EXPECT_EQ(fault([](Options& o) { o.decimal_separator = ""; }),
            "Invalid locale profile decimalSeparator");
  EXPECT_EQ(fault([](Options& o) { o.grouping_separator = ".."; }),
            "Invalid locale profile groupingSeparator");
  EXPECT_EQ(fault([](Options& o) {
              o.input_grouping_separators = {".", ""};
            }),
            "Invalid locale profile inputGroupingSeparators");
  // Both fields are wrong and the date style is named, so it is checked before the hour cycle.
  // Case counts: only the first letter differs from the valid yearMonthDay.
  EXPECT_EQ(fault([](Options& o) { o.date_style = o.hour_cycle = "YearMonthDay"; }),
            "Invalid locale profile dateStyle");
  EXPECT_EQ(fault([](Options& o) { o.hour_cycle = "h24"; }), "Invalid locale profile hourCycle");
  EXPECT_EQ(fault([](Options& o) { o.presentation = 5; }),
            "invalid type: integer `5`, expected struct LocalePresentation");
  // Grouping by the decimal comma is reported ahead of the missing twelfth month.
  EXPECT_EQ(fault([](Options& o) {
              o.input_grouping_separators = {","};
              o.month_names.pop_back();
            }),
            "Invalid locale profile number grouping");
  EXPECT_EQ(fault([](Options& o) { o.secondary_grouping_size = 0; }),
            "Invalid locale profile number grouping");
  EXPECT_EQ(fault([](Options& o) { o.weekday_names.pop_back(); }),
            "Invalid locale profile calendar names");
}

}  // namespace
}  // namespace calculator
