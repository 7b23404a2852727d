#include <gtest/gtest.h>

#include "format/duration.h"
#include "format/money.h"
#include "format/number.h"
#include "format/quantity.h"

namespace calculator {
namespace {

Decimal decimal(std::string_view text) { return *Decimal::parse_scientific(text); }

LocaleProfile american() { return parse_locale_tag("en-US"); }

/// With "(7)" for -7.
LocaleProfile with_brackets() {
  LocaleProfile locale = american();
  locale.presentation_override = locale.presentation;
  locale.presentation_override->negative_prefix = "(";
  locale.presentation_override->negative_suffix = ")";
  locale.presentation_override->negative_percent_prefix = "minus ";
  locale.presentation_override->negative_percent_suffix = " percent";
  locale.presentation_override->percent_suffix = " percent";
  return locale;
}

TEST(FormatNumber, SizeDecidesTheForm) {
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
  indian.secondary_grouping_size = 2;
  EXPECT_EQ(format_number(12345678, indian), "1,23,45,678");
  EXPECT_EQ(format_number(1234567, indian), "12,34,567");
  EXPECT_EQ(format_number(-2'000'000'000'000, with_brackets()), "(2)T");

  LocaleProfile arabic = with_brackets();
  arabic.presentation_override->digits = "٠١٢٣٤٥٦٧٨٩";
  EXPECT_EQ(format_number(decimal("-1.2e-7"), arabic), "(١.٢e-٧)");
}

TEST(FormatNumber, OtherForms) {
  const LocaleProfile locale = american();
  EXPECT_EQ(format_plain_decimal(decimal("-0.00000000004"), locale), "0");
  EXPECT_EQ(format_fixed_decimals(decimal("-1234.5"), 2, locale), "1,234.50");
  EXPECT_EQ(format_fixed_decimals(7, 0, locale), "7");
  EXPECT_EQ(format_fixed_decimals(7, 2, locale), "7.00");
  EXPECT_EQ(format_decimal_unrounded(decimal("-1234.56789012345600"), parse_locale_tag("de")),
            "-1234,567890123456");
  EXPECT_EQ(format_float_exponent(1.5e30, locale), "1.5e30");
  EXPECT_EQ(format_float_exponent(-123, locale), "-1.23e2");
  EXPECT_EQ(format_float_exponent(2, locale), "2e0");
  EXPECT_EQ(format_float_exponent(1e-9, locale), "1e-9");
  EXPECT_EQ(format_float_exponent(-1.0 / 0.0, with_brackets()), "-∞");
}

TEST(FormatMoney, SignsStandWhereTheCurrencyWantsThem) {
  struct Case {
    const char* locale;
    const char* amount;
    const char* code;
    const char* text;
  };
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
  EXPECT_EQ(format_currency_amount(-5, "USD", with_brackets()), "($5.00)");
  EXPECT_EQ(format_currency_amount(-5, "CHF", with_brackets()), "CHF (5.00)");
  EXPECT_EQ(currency_sign("USD", parse_locale_tag("en-AU")), "US$");
  EXPECT_EQ(currency_sign("SEK", american()), "SEK");
}

TEST(FormatMoney, PercentagesAndAmounts) {
  const LocaleProfile locale = american();
  EXPECT_EQ(format_percent(decimal("0.125"), locale), "12.5%");
  EXPECT_EQ(format_percent(decimal("-0.5"), locale), "-50%");
  EXPECT_EQ(format_percent(decimal("1e-14"), locale), "0%");
  EXPECT_EQ(format_percent(decimal("1.5e28"), locale), "1.5e30%");
  EXPECT_EQ(format_percent(decimal("0.125"), parse_locale_tag("de")), "12,5\u00A0%");
  EXPECT_EQ(format_percent(decimal("-0.5"), with_brackets()), "minus 50 percent");
  EXPECT_EQ(format_percent(decimal("0.5"), with_brackets()), "50 percent");

  EXPECT_EQ(format_amount(decimal("1234.4"), "shares", locale), "1,234 shares");
  EXPECT_EQ(format_amount(decimal("0.25"), "shares", locale), "0.25 shares");
  EXPECT_EQ(format_amount(decimal("-0.004"), "shares", locale), "0.00 shares");
  EXPECT_EQ(format_amount(0, "shares", locale), "0 shares");
  EXPECT_EQ(format_amount(-7, "cents", with_brackets()), "(7) cents");
}

}  // namespace
}  // namespace calculator
