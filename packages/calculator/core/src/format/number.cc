#include "format/number.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "text/unicode.h"

namespace calculator {
namespace {

constexpr int kScientificPlaces = 10;
constexpr Decimal kScientificAbove = 100'000'000'000'000'000_dec;
constexpr Decimal kScientificBelow = 0.000001_dec;
constexpr Decimal kPeta = 1'000'000'000'000'000_dec;
constexpr Decimal kTera = 1'000'000'000'000_dec;
// The least numbers that are shown as "1P" and "1T", because of the rounding.
constexpr Decimal kRoundsToPeta = 999'999'999'999'950_dec;
constexpr Decimal kRoundsToTera = 999'999'999'999.99999999995_dec;

/// Digits such as "1234.50" with the locale's groups and decimal separator.
std::string group_digits(std::string_view digits, const LocaleProfile& locale) {
  const std::size_t whole = std::min(digits.find('.'), digits.size());
  std::string text(digits.substr(0, whole));
  if (whole >= locale.primary_grouping_size + locale.minimum_grouping_digits) {
    std::size_t group = locale.primary_grouping_size;
    for (std::size_t start = whole; start > group; group = locale.secondary_grouping_size) {
      start -= group;
      text.insert(start, locale.grouping_separator);
    }
  }
  if (whole < digits.size()) {
    append_utf8(text, locale.decimal_separator);
    text += digits.substr(whole + 1);
  }
  return text;
}

std::string localize_signed(bool negative, std::string text, const LocaleProfile& locale) {
  if (negative) text.insert(0, 1, '-');
  return localize_number_text(locale, std::move(text));
}

Decimal divide_by_power(const Decimal& value, const Decimal& power) {
  return *checked_divide(value, power);  // can't leave the range
}

}  // namespace

std::string apply_decimal_separator(std::string_view text, const LocaleProfile& locale) {
  std::string result;
  for (const char c : text) {
    if (c == '.') {
      append_utf8(result, locale.decimal_separator);
    } else {
      result += c;
    }
  }
  return result;
}

std::string format_plain_decimal(const Decimal& value, const LocaleProfile& locale) {
  const Decimal rounded = value.round(kMaxFractionDigits, Rounding::HalfAwayFromZero).normalized();
  return localize_signed(rounded.is_negative(), group_digits(rounded.abs().to_string(), locale),
                         locale);
}

std::string format_number(const Decimal& value, const LocaleProfile& locale) {
  const Decimal magnitude = value.abs();
  if (magnitude.is_zero()) return format_plain_decimal(value, locale);
  if (magnitude > kScientificAbove || magnitude < kScientificBelow) {
    return format_scientific(value, locale);
  }
  if (magnitude >= kRoundsToPeta) {
    return format_plain_decimal(divide_by_power(value, kPeta), locale) + "P";
  }
  if (magnitude >= kRoundsToTera) {
    return format_plain_decimal(divide_by_power(value, kTera), locale) + "T";
  }
  return format_plain_decimal(value, locale);
}

std::string format_scientific(const Decimal& value, const LocaleProfile& locale) {
  if (value.is_zero()) return localize_digits(locale, "0");
  const int places = value.digit_count() - 1;
  int exponent = places - value.scale();
  Decimal mantissa = Decimal::from_parts(value.mantissa(), places, false)
                         .round(kScientificPlaces, Rounding::HalfAwayFromZero)
                         .normalized();
  if (mantissa == 10) {
    mantissa = 1;
    ++exponent;
  }
  return localize_signed(
      value.is_negative(),
      apply_decimal_separator(mantissa.to_string(), locale) + "e" + std::to_string(exponent),
      locale);
}

std::string format_fixed_decimals(const Decimal& value, int places, const LocaleProfile& locale) {
  std::string digits = value.abs().to_string();
  if (value.scale() == 0 && places > 0) digits += '.';
  digits.append(std::max(places - value.scale(), 0), '0');
  return localize_digits(locale, group_digits(digits, locale));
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
  mantissa = mantissa.substr(0, mantissa.find_last_not_of('0') + 1);
  if (mantissa.ends_with('.')) mantissa.remove_suffix(1);
  std::string_view exponent = text.substr(mark + 2);
  exponent.remove_prefix(std::min(exponent.find_first_not_of('0'), exponent.size() - 1));
  return localize_signed(value < 0,
                         apply_decimal_separator(mantissa, locale) +
                             (text[mark + 1] == '-' ? "e-" : "e") + std::string(exponent),
                         locale);
}

}  // namespace calculator
