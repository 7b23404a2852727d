/*
 * Fixes the exact text that numbers, money, quantities and durations take, and the JSON of
 * durations. Many cases use the American locale; variants change its grouping, digits or negative
 * marks to show where a formatter honours them. Several tables place values on both sides of a
 * limit, so a small change in rounding, or in the order of rounding and choosing a form, fails a
 * case.
 */
#include <gtest/gtest.h>

#include "format/duration.h"
#include "format/money.h"
#include "format/number.h"
#include "format/quantity.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Parsing keeps digits that a double literal would lose. The text must be a valid number, since
// the result is used unchecked.
Decimal decimal(std::string_view text) { return *Decimal::parse(text); }

LocaleProfile american() { return parse_locale_tag("en-US"); }

/// With "(7)" for -7.
LocaleProfile with_brackets() {
  LocaleProfile locale = american();
  // The override starts from the whole American presentation, so the marks not set below stay as
  // they were.
  locale.presentation_override = locale.presentation;
  locale.presentation_override->negative_prefix = "(";
  locale.presentation_override->negative_suffix = ")";
  locale.presentation_override->negative_percent_prefix = "minus ";
  locale.presentation_override->negative_percent_suffix = " percent";
  locale.presentation_override->percent_suffix = " percent";
  return locale;
}

TEST(FormatNumber, SizeDecidesTheForm) {
  // The form is chosen after rounding to ten decimals. 999999999999949 is 999.999999999949T and
  // rounds to 999.9999999999T, while one more gives 999.99999999995T, which rounds to 1000T and
  // moves on to 1P. Above 100P the exponent form takes over, and small values such as 0.0000001234
  // take it too.
  const std::pair<const char*, const char*> cases[] = {
      {"0", "0"},
      {"2.50", "2.5"},
      {"1234.5", "1,234.5"},
      {"123456789.123456789123", "123,456,789.1234567891"},
      {"999999999999", "999,999,999,999"},
      {"999999999999.99999999995", "1T"},
      {"1234567890123", "1.2345678901T"},
      {"-2000000000000", "-2T"},
      {"999999999999949", "999.9999999999T"},
      {"999999999999950", "1P"},
      {"100000000000000000", "100P"},
      {"100000000000000001", "1e17"},
      {"123456789012345678901", "1.2345678901e20"},
      {"99999999999999999999", "1e20"},
      {"0.000001", "0.000001"},
      {"0.0000001234", "1.234e-7"},
      {"0.0000000999999999999", "1e-7"},
      {"-0.00000000001", "-1e-11"},
  };
  const LocaleProfile locale = american();
  for (const auto& [value, text] : cases) EXPECT_EQ(format_number(decimal(value), locale), text);
}

TEST(FormatNumber, TheLocaleSeparatesAndGroups) {
  EXPECT_EQ(format_number(decimal("1234567.891"), parse_locale_tag("fr-FR")),
            "1\u202F234\u202F567,891");
  EXPECT_EQ(format_number(1234, parse_locale_tag("es-ES")), "1234");
  EXPECT_EQ(format_number(12345, parse_locale_tag("es-ES")), "12.345");
  LocaleProfile indian = american();
  // The last group keeps three digits and those before it have two, so 12345678 reads 1,23,45,678.
  indian.secondary_grouping_size = 2;
  EXPECT_EQ(format_number(12345678, indian), "1,23,45,678");
  EXPECT_EQ(format_number(1234567, indian), "12,34,567");
  EXPECT_EQ(format_number(-2'000'000'000'000, with_brackets()), "(2)T");

  LocaleProfile arabic = with_brackets();
  arabic.presentation_override->digits = "٠١٢٣٤٥٦٧٨٩";
  // The brackets replace the sign of the number, not that of the exponent, whose digits are still
  // translated. Here they enclose the exponent too, while the size letter T above stands outside
  // them.
  EXPECT_EQ(format_number(decimal("-0.00000012"), arabic), "(١.٢e-٧)");
}

TEST(FormatNumber, OtherForms) {
  const LocaleProfile locale = american();
  // Rounds to zero at ten decimals, and the zero has no sign.
  EXPECT_EQ(format_plain_decimal(decimal("-0.00000000004"), locale), "0");
  EXPECT_EQ(format_fixed_decimals(decimal("-1234.5"), 2, locale), "1,234.50");
  EXPECT_EQ(format_fixed_decimals(7, 0, locale), "7");
  EXPECT_EQ(format_fixed_decimals(7, 2, locale), "7.00");
  EXPECT_EQ(format_float_exponent(1.5e30, locale), "1.5e30");
  EXPECT_EQ(format_float_exponent(-123, locale), "-1.23e2");
  EXPECT_EQ(format_float_exponent(2, locale), "2e0");
  EXPECT_EQ(format_float_exponent(1e-9, locale), "1e-9");
  // Negative infinity keeps a plain minus even where the locale uses brackets.
  EXPECT_EQ(format_float_exponent(-1.0 / 0.0, with_brackets()), "-∞");
}

TEST(FormatMoney, SignsStandWhereTheCurrencyWantsThem) {
  struct Case {
    const char* locale;
    const char* amount;
    const char* code;
    const char* text;
  };
  // The locale decides which currency owns the bare sign: CAD is C$ in en-US and $ in en-CA, where
  // USD turns into US$. SEK gets kr in sv-SE and its code in en-US. Yen are shown without
  // decimals, so 1234.5 becomes 1,235, and -0.004 dollars round to zero and lose the sign.
  const Case cases[] = {
      {"en-US", "1234.5", "USD", "$1,234.50"},     {"en-US", "-1234.5", "USD", "-$1,234.50"},
      {"en-US", "-0.004", "USD", "$0.00"},         {"en-US", "1234.5", "JPY", "¥1,235"},
      {"en-US", "1234.5", "CAD", "C$1,234.50"},    {"en-US", "-1234.5", "CHF", "CHF -1,234.50"},
      {"en-US", "-1234.5", "DKK", "-1,234.50 kr"}, {"en-US", "1234.5", "SEK", "1,234.50 SEK"},
      {"sv-SE", "1234.5", "SEK", "1,234.50 kr"},   {"en-US", "1234.5", "MXN", "1,234.50 MXN"},
      {"en-MX", "1234.5", "MXN", "$1,234.50"},     {"en-US", "1500", "Satoshi", "丰1,500"},
      {"en-CA", "1234.5", "CAD", "$1,234.50"},     {"en-CA", "-1", "USD", "-US$1.00"},
      {"de-DE", "-2", "EUR", "-2,00 €"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(format_currency_amount(decimal(c.amount), c.code, parse_locale_tag(c.locale)),
              c.text);
  }
  // Brackets go around the dollar sign but after the code CHF, in the places where a minus would
  // stand.
  EXPECT_EQ(format_currency_amount(-5, "USD", with_brackets()), "($5.00)");
  EXPECT_EQ(format_currency_amount(-5, "CHF", with_brackets()), "CHF (5.00)");
  EXPECT_EQ(currency_sign("USD", parse_locale_tag("en-AU")), "US$");
  EXPECT_EQ(currency_sign("SEK", american()), "SEK");
}

TEST(FormatMoney, PercentagesAndAmounts) {
  const LocaleProfile locale = american();
  EXPECT_EQ(format_percent(decimal("0.125"), locale), "12.5%");
  EXPECT_EQ(format_percent(decimal("-0.5"), locale), "-50%");
  EXPECT_EQ(format_percent(decimal("0.00000000000001"), locale), "0%");
  EXPECT_EQ(format_percent(decimal("15000000000000000000000000000"), locale), "1.5e30%");
  EXPECT_EQ(format_percent(decimal("0.125"), parse_locale_tag("de")), "12,5\u00A0%");
  // Percentages have negative marks of their own, so the brackets do not appear.
  EXPECT_EQ(format_percent(decimal("-0.5"), with_brackets()), "minus 50 percent");
  EXPECT_EQ(format_percent(decimal("0.5"), with_brackets()), "50 percent");

  // 1234.4 is rounded to a whole number, the amounts below 1 get two decimals, and an exact zero
  // shows none.
  EXPECT_EQ(format_amount(decimal("1234.4"), "shares", locale), "1,234 shares");
  EXPECT_EQ(format_amount(decimal("0.25"), "shares", locale), "0.25 shares");
  EXPECT_EQ(format_amount(decimal("-0.004"), "shares", locale), "0.00 shares");
  EXPECT_EQ(format_amount(0, "shares", locale), "0 shares");
  EXPECT_EQ(format_amount(-7, "cents", with_brackets()), "(7) cents");
}

TEST(FormatMoney, SmallAmountsKeepTheirDigits) {
  const LocaleProfile locale = american();
  const auto show = [&](const char* amount, std::string_view code) {
    return format_currency_display(round_currency_amount(decimal(amount), code), code, locale);
  };
  EXPECT_EQ(show("1234.567", "USD"), "$1,234.57");
  // Rounding to cents would leave nothing, so the digits stay, and the sign with them.
  // format_currency_amount turns the same amount into $0.00.
  EXPECT_EQ(show("-0.004", "USD"), "-$0.004");
  EXPECT_EQ(show("0.456", "JPY"), "¥0.46");
  EXPECT_EQ(show("0.004", "JPY"), "¥0.004");
  EXPECT_EQ(show("0.123456", "BTC"), "₿0.123456");
  EXPECT_EQ(show("2000000000000", "BTC"), "₿2T");
  EXPECT_EQ(show("1500.7", "Satoshi"), "丰1,501");
  // For satoshis the amount itself stays unrounded; the whole number appears only in the text.
  EXPECT_EQ(round_currency_amount(decimal("1500.7"), "Satoshi").amount, decimal("1500.7"));
}

TEST(FormatQuantity, UnitsAreWordsSignsOrSymbols) {
  const LocaleProfile locale = american();
  const auto show = [&](const char* value, UnitRow unit) {
    return format_quantity(decimal(value), unit, locale);
  };
  EXPECT_EQ(show("1.0", "feet"_unit), "1 foot");
  EXPECT_EQ(show("-1", "feet"_unit), "-1 foot");
  EXPECT_EQ(show("1.5", "feet"_unit), "1.5 feet");
  // The number is rounded for display, but the word follows the exact value, which is not 1.
  EXPECT_EQ(show("1.00000000001", "hours"_unit), "1 hours");
  EXPECT_EQ(show("1", "weekdays"_unit), "1 workday");
  EXPECT_EQ(show("12", "pixel"_unit), "12px");
  EXPECT_EQ(show("45", "degrees"_unit), "45°");
  EXPECT_EQ(show("30", "arcMinutes"_unit), "30′");
  EXPECT_EQ(show("2000000000000", "kilometers"_unit), "2T km");
  EXPECT_EQ(format_quantity(3, "feet"_unit, parse_locale_tag("de")), "3 Fuß");

  EXPECT_EQ(unit_power_label("meters"_unit, 2), "m²");
  EXPECT_EQ(unit_power_label("seconds"_unit, -1), "s⁻¹");
  EXPECT_EQ(unit_power_label("squareMeters"_unit, 1), "m²");
  EXPECT_EQ(unit_power_label("squareMeters"_unit, -1), "m⁻²");
  // The unit's own power is multiplied in: cubic meters to the 4th are 3 times 4 = 12.
  EXPECT_EQ(unit_power_label("cubicMeters"_unit, 4), "m¹²");
  EXPECT_EQ(unit_power_label("cubicMeters"_unit, 100), "m³¹⁰⁰");
}

TEST(FormatQuantity, TwoUnits) {
  // The smaller count is rounded to ten decimals before it is compared with a full foot.
  // 5.999999999999 leaves 11.999999999988 inches, which round to 12 and make 6 feet; 5.99999999999
  // leaves 11.99999999988 and stays below. With no feet, as in -0.5, the inches carry the sign.
  const std::pair<const char*, const char*> cases[] = {
      {"5.5", "5 feet 6 inches"},
      {"-5.5", "-5 feet 6 inches"},
      {"-0.5", "-6 inches"},
      {"5.999999999999", "6 feet"},
      {"5.99999999999", "5 feet 11.9999999999 inches"},
      {"3", "3 feet"},
      {"0", "0 feet"},
  };
  for (const auto& [value, text] : cases) {
    EXPECT_EQ(format_quantity_in_two_units(decimal(value), "feet"_unit, "inches"_unit, american()),
              text);
  }
  EXPECT_EQ(format_quantity_in_two_units(3, "feet"_unit, "kilograms"_unit, american()), "3 feet");
}

TEST(FormatDuration, LongUnitsFirst) {
  struct Case {
    const char* seconds;
    std::int64_t largest_unit;
    const char* text;
    // The counts in the order week, day, hour, minute, second, nanosecond.
    const char* json;
  };
  // A largest unit of 60 gives 120 min for 7200, and 30, which is no unit's length, leaves
  // seconds. In the last case the count is beyond 64 bits, so the JSON holds a double while the
  // text keeps the digits.
  const Case cases[] = {
      {"0", kSecondsPerWeek, "0 s", "0 0 0 0 0 0"},
      {"90", kSecondsPerWeek, "1 min 30 s", "0 0 0 1 30 0"},
      {"-90", kSecondsPerWeek, "-1 min 30 s", "0 0 0 -1 -30 0"},
      {"3661.5", kSecondsPerWeek, "1 hour 1 min 1.5 s", "0 0 1 1 1 500000000"},
      {"1296000.25", kSecondsPerWeek, "2 weeks 1 day 0.25 s", "2 1 0 0 0 250000000"},
      {"59.9996", kSecondsPerWeek, "1 min", "0 0 0 1 0 0"},
      {"0.000123456789012", kSecondsPerWeek, "0.000123456789 s", "0 0 0 0 0 123456"},
      {"7200", 60, "120 min", "0 0 0 120 0 0"},
      {"7200", 30, "7200 s", "0 0 0 0 7200 0"},
      {"1209600", 86400, "14 days", "0 14 0 0 0 0"},
      {"60480000000", kSecondsPerWeek, "100000 weeks", "100000 0 0 0 0 0"},
      {"79228162514264337593543950335", 1, "79228162514264337593543950335 s",
       "0 0 0 0 7.922816251426434e+28 0"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(format_duration(decimal(c.seconds), american(), c.largest_unit), c.text);
    const Json value = duration_json(decimal(c.seconds), false, c.largest_unit);
    std::string json;
    // The keys are named here because the written object does not keep this order.
    for (const char* key : {"weekOfYear", "day", "hour", "minute", "second", "nanosecond"}) {
      json += (json.empty() ? "" : " ") + write_json(value.at(key));
    }
    EXPECT_EQ(json, c.json) << c.text;
  }
  EXPECT_EQ(write_json(duration_json(decimal("90.25"), true)),
            R"({"nanosecond":250000000,"second":90})");
  EXPECT_EQ(write_json(duration_json(90, true)), R"({"second":90})");
  EXPECT_EQ(format_duration(-90, with_brackets()), "(1 min 30 s)");
}

TEST(FormatDuration, TwoUnits) {
  struct Case {
    const char* seconds;
    const char* text;
    const char* json;
  };
  // 5399.7 leaves 29.995 minutes, which round to 30; 7199.7 rounds to 60 minutes and carries into
  // 2 hours. The text skips a zero count, while the JSON keeps it.
  const Case cases[] = {
      {"5400", "1 hour 30 min", R"({"hour":1,"minute":30})"},
      {"5399.7", "1 hour 30 min", R"({"hour":1,"minute":30})"},
      {"7199.7", "2 hours", R"({"hour":2,"minute":0})"},
      {"-5400", "-1 hour 30 min", R"({"hour":-1,"minute":-30})"},
      {"-60", "-1 min", R"({"hour":0,"minute":-1})"},
  };
  for (const Case& c : cases) {
    const Decimal seconds = decimal(c.seconds);
    EXPECT_EQ(format_duration_in_two_units(seconds, "hours"_unit, "minutes"_unit, american()),
              c.text);
    EXPECT_EQ(write_json(*two_unit_duration_json(seconds, "hours"_unit, "minutes"_unit)), c.json);
  }
  EXPECT_EQ(two_unit_duration_json(90, "minutes"_unit, "milliseconds"_unit), std::nullopt);
}

TEST(FormatDuration, CalendarMonths) {
  const auto show = [](std::int64_t months, std::int64_t seconds) {
    const auto [value, text] = format_months_and_duration(months, seconds, american());
    return text + " " + write_json(value);
  };
  EXPECT_EQ(show(14, 0), R"(1 year 2 months {"month":2,"year":1})");
  EXPECT_EQ(show(-14, 0), R"(-1 year -2 months {"month":-2,"year":-1})");
  EXPECT_EQ(show(0, 0), " {}");
  EXPECT_EQ(show(13, 86400),
            R"(1 year 1 month 1 day {"day":1,"hour":0,"minute":0,"month":1,"nanosecond":0,)"
            R"("second":0,"weekOfYear":0,"year":1})");
  EXPECT_TRUE(show(0, 60).starts_with("1 min {"));
}

}  // namespace
}  // namespace calculator
