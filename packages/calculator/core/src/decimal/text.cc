// Decimals from text and to text.
#include <algorithm>
#include <iterator>

#include "decimal/decimal.h"
#include "decimal/exact_number.h"
#include "text/ascii.h"

namespace calculator {

// Takes an optional minus, digits and at most one point: ".5" and "5." pass, "-", "+1" and "1.2.3"
// don't. Typed places are kept, so "12.50" is 1250 with scale 2.
std::optional<Decimal> Decimal::parse(std::string_view text) {
  const bool negative = text.starts_with('-');
  if (negative) text.remove_prefix(1);
  uint128 value = 0;
  int scale = 0;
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
      // The value has 38 digits by now, and another might overflow 128 bits. Further digits just
      // count for the rounding; in the whole part they also lower the scale, by which `rounded`
      // finds the number too long.
      more = more || c != '0';
      scale -= !in_fraction;
    }
  }
  if (!any_digit) return std::nullopt;
  // "-0" and "0.00" lose their sign and places here.
  if (value == 0) return Decimal();
  return ExactNumber(value, scale, negative, more).rounded();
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
    // Moves the whole digits one to the left to make room: 5 with scale 2 was written as "005" and
    // becomes "0.05".
    char* const point = std::copy(begin, end - scale_, begin - 1);
    *point = '.';
    --begin;
  }
  if (negative_) *--begin = '-';
  return {begin, end};
}

}  // namespace calculator
