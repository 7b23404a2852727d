/*
 * Writes decimals and doubles as text in a locale's style. format_number picks the form by size:
 * an exponent for very small and very large values, "T" or "P" from a trillion on, and plain
 * digits otherwise. Text is first built with "." and ASCII digits, then trimmed, then given the
 * locale's separators, and only at the end its own digits and negative form. The earlier steps
 * search for those plain characters, so this order must hold.
 */
#include "format/number.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "text/append_all.h"
#include "text/unicode.h"

namespace calculator {
namespace {

constexpr int kScientificPlaces = 10;
constexpr Decimal kScientificAbove = 100'000'000'000'000'000_dec;
constexpr Decimal kScientificBelow = 0.000001_dec;
constexpr Decimal kPeta = 1'000'000'000'000'000_dec;
constexpr Decimal kTera = 1'000'000'000'000_dec;
// From here on, rounding to ten places would give "1000T", so the value is written as "1P"
// instead.
constexpr Decimal kRoundsToPeta = 999'999'999'999'950_dec;  // 999.99999999995T

/// "12.50" is 12.5, and "12.00" is 12.
void drop_last_zeros(std::string& digits) {
  // Without this check a whole number would lose its zeros too, and "100" would become "1".
  if (!digits.contains('.')) return;
  digits.resize(digits.find_last_not_of('0') + 1);
  if (digits.ends_with('.')) digits.pop_back();
}

/// Gives digits such as "-1234.50" the locale's groups and decimal separator.
void group_digits(std::string& text, const LocaleProfile& locale) {
  const std::size_t first = text.starts_with('-') ? 1 : 0;
  const std::size_t whole = std::min(text.find('.'), text.size());
  if (whole < text.size() && locale.decimal_separator != U'.') {
    text.replace(whole, 1, characters_to_utf8({&locale.decimal_separator, 1}));
  }
  // With groups of 3 and a minimum of 2 digits before them, "1234" stays as it is and "12345" is
  // grouped.
  if (whole - first < locale.primary_grouping_size + locale.minimum_grouping_digits) return;
  std::size_t group = locale.primary_grouping_size;
  // Works from the right, so that an insertion doesn't shift the positions still to come. With
  // sizes 3 and 2, "1234567" gets separators at 4 and then at 2: "12,34,567".
  for (std::size_t start = whole; start > first + group; group = locale.secondary_grouping_size) {
    start -= group;
    text.insert(start, locale.grouping_separator);
  }
}

/// Few hosts have digits and a negative form of their own.
void localize(std::string& text, const LocaleProfile& locale) {
  if (locale.presentation_override) text = localize_number_text(locale, std::move(text));
}

std::string format_rounded(const Decimal& rounded, const LocaleProfile& locale) {
  std::string text = rounded.to_string();
  drop_last_zeros(text);
  group_digits(text, locale);
  localize(text, locale);
  return text;
}

Decimal round_for_display(const Decimal& value) {
  return value.round(kMaxFractionDigits, Rounding::HalfAwayFromZero);
}

Decimal divide_by_power(const Decimal& value, const Decimal& power) {
  return *checked_divide(value, power);  // can't leave the range
}

}  // namespace

std::string apply_decimal_separator(std::string text, const LocaleProfile& locale) {
  if (locale.decimal_separator == U'.') return text;
  std::string result;
  for (const char c : text) {
    if (c == '.') {
      append_character(result, locale.decimal_separator);
    } else {
      result += c;
    }
  }
  return result;
}

std::string format_plain_decimal(const Decimal& value, const LocaleProfile& locale) {
  return format_rounded(round_for_display(value), locale);
}

std::string format_number(const Decimal& value, const LocaleProfile& locale) {
  const Decimal magnitude = value.abs();
  // A value with no more fraction digits than the limit can't be below it without being zero, so
  // the scale settles such values without a comparison.
  const bool is_tiny =
      value.scale() > kScientificBelow.scale() && !value.is_zero() && magnitude < kScientificBelow;
  if (is_tiny || magnitude > kScientificAbove) return format_scientific(value, locale);
  const Decimal rounded = round_for_display(value);
  // Tests the rounded value, so that 999,999,999,999.99999999999 becomes "1T" and not thirteen
  // plain digits. The divisions below start from the unrounded value, so that it is rounded only
  // once.
  if (rounded.abs() < kTera) return format_rounded(rounded, locale);
  return magnitude < kRoundsToPeta
             ? format_plain_decimal(divide_by_power(value, kTera), locale) + "T"
             : format_plain_decimal(divide_by_power(value, kPeta), locale) + "P";
}

std::string format_scientific(const Decimal& value, const LocaleProfile& locale) {
  if (value.is_zero()) return localize_digits(locale, "0");
  const int places = value.digit_count() - 1;
  // 0.00000012 is 12 with scale 8: two digits give 1 place, the exponent is 1 - 8 = -7, and 12
  // with scale 1 is the mantissa 1.2.
  int exponent = places - value.scale();
  Decimal mantissa = Decimal::from_parts(value.mantissa(), places, false)
                         .round(kScientificPlaces, Rounding::HalfAwayFromZero)
                         .normalized();
  // 9.99999999996 rounds up to 10, which takes one more power to keep a single digit before the
  // separator.
  if (mantissa == 10) {
    mantissa = 1;
    ++exponent;
  }
  if (value.is_negative()) mantissa = -mantissa;
  std::string text = apply_decimal_separator(mantissa.to_string(), locale);
  append_all(text, "e", std::to_string(exponent));
  localize(text, locale);
  return text;
}

std::string format_fixed_decimals(const Decimal& value, int places, const LocaleProfile& locale) {
  std::string digits = value.abs().to_string();
  // Pads to the wanted places: 5 becomes "5." and then "5.00", and 5.5 becomes "5.50". Extra
  // places are not cut, so callers must round first.
  if (value.scale() == 0 && places > 0) digits += '.';
  digits.append(std::max(places - value.scale(), 0), '0');
  group_digits(digits, locale);
  localize(digits, locale);
  return digits;
}

std::string format_float_exponent(double value, const LocaleProfile& locale) {
  if (std::isinf(value)) return value < 0 ? "-∞" : "∞";
  if (value == 0 || std::isnan(value)) return localize_digits(locale, "0");

  char buffer[32];  // "1.2345678900e+25"
  const char* const end = std::to_chars(buffer, std::end(buffer), std::abs(value),
                                        std::chars_format::scientific, kScientificPlaces)
                              .ptr;
  const std::string_view text(buffer, end);
  const std::size_t mark = text.find('e');
  std::string_view mantissa = text.substr(0, mark);
  // With ten fixed places there is a "." in the mantissa, so the trimming stops there at the
  // latest and can't reach the digit before it.
  mantissa = mantissa.substr(0, mantissa.find_last_not_of('0') + 1);
  if (mantissa.ends_with('.')) mantissa.remove_suffix(1);
  std::string_view exponent = text.substr(mark + 2);
  // "05" becomes "5", while "00", which has no other digit, keeps its last zero.
  exponent.remove_prefix(std::min(exponent.find_first_not_of('0'), exponent.size() - 1));
  // The digits come from the absolute value, so the minus is added here.
  std::string result = value < 0 ? "-" : "";
  append_all(result, apply_decimal_separator(std::string(mantissa), locale),
             text[mark + 1] == '-' ? "e-" : "e", exponent);
  localize(result, locale);
  return result;
}

}  // namespace calculator
