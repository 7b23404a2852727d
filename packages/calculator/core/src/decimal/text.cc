// Decimals from text and to text.
#include <charconv>

#include "decimal/decimal.h"
#include "decimal/exact_number.h"
#include "text/ascii.h"

namespace calculator {
namespace {

/// "-12.50" × 10^exponent.
std::optional<Decimal> parse_shifted(std::string_view text, int exponent) {
  const bool negative = text.starts_with('-');
  if (negative) text.remove_prefix(1);
  uint128 value = 0;
  int scale = -exponent;
  bool any_digit = false, in_fraction = false, more = false;
  for (const char c : text) {
    if (c == '.' && !in_fraction) {
      in_fraction = true;
    } else if (!is_ascii_digit(c)) {
      return std::nullopt;
    } else if (any_digit = true; value < kPowersOfTen[37]) {
      value = value * 10 + static_cast<unsigned>(c - '0');
      scale += in_fraction;
    } else {
      more = more || c != '0';
      scale -= !in_fraction;
    }
  }
  if (!any_digit) return std::nullopt;
  if (value == 0) return Decimal();
  for (; scale < 0; ++scale) {
    if (value > Decimal::kMaxMantissa) return std::nullopt;
    value *= 10;
  }
  return ExactNumber(value, scale, negative, more).rounded();
}

}  // namespace

std::optional<Decimal> Decimal::parse(std::string_view text) { return parse_shifted(text, 0); }

std::optional<Decimal> Decimal::parse_scientific(std::string_view text) {
  const std::size_t mark = text.find_first_of("eE");
  if (mark == std::string_view::npos) return parse(text);
  std::string_view digits = text.substr(mark + 1);
  const bool negative = digits.starts_with('-');
  if (negative || digits.starts_with('+')) digits.remove_prefix(1);
  unsigned exponent = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), exponent);
  if (end != digits.end() || error == std::errc::invalid_argument) return std::nullopt;
  constexpr unsigned kBeyondAnyNumber = 100'000;
  if (error == std::errc::result_out_of_range || exponent > kBeyondAnyNumber) {
    exponent = kBeyondAnyNumber;
  }
  return parse_shifted(text.substr(0, mark),
                       negative ? -static_cast<int>(exponent) : static_cast<int>(exponent));
}

std::string Decimal::to_string() const {
  char buffer[kMaxScale + 4];
  char* const end = std::end(buffer);
  char* begin = end;
  uint128 rest = mantissa();
  for (int written = 0; rest != 0 || written <= scale_; ++written) {
    if (written == scale_ && scale_ != 0) *--begin = '.';
    *--begin = static_cast<char>('0' + static_cast<int>(rest % 10));
    rest /= 10;
  }
  if (negative_) *--begin = '-';
  return {begin, end};
}

}  // namespace calculator
