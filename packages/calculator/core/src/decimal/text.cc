// Decimals from text and to text.
#include <algorithm>
#include <charconv>
#include <iterator>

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
  const auto write = [&](std::uint64_t rest, std::ptrdiff_t least_digits) {
    for (; rest != 0 || end - begin < least_digits; rest /= 10) {
      *--begin = static_cast<char>('0' + rest % 10);
    }
  };
  uint128 rest = mantissa();
  if (high_ != 0) {  // what remains fits 64 bits, whose division is much faster
    constexpr int kLowDigits = 18;
    write(static_cast<std::uint64_t>(rest % kPowersOfTen[kLowDigits]), kLowDigits);
    rest /= kPowersOfTen[kLowDigits];
  }
  write(static_cast<std::uint64_t>(rest), scale_ + 1);
  if (scale_ != 0) {
    char* const point = std::copy(begin, end - scale_, begin - 1);
    *point = '.';
    --begin;
  }
  if (negative_) *--begin = '-';
  return {begin, end};
}

}  // namespace calculator
