/*
 * Does the wide arithmetic and the single rounding that turn an exact result into a Decimal.
 * `drop` cuts digits off and remembers the first one lost and whether anything but zeros follows
 * it. `rounded` drops until the rest fits and then decides from these two whether to add one, so
 * cutting in several steps gives the same result as cutting at once.
 */
#include "decimal/exact_number.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace calculator {

WideInteger WideInteger::product(uint128 a, uint128 b) {
  const auto a_low = static_cast<std::uint64_t>(a), b_low = static_cast<std::uint64_t>(b);
  const uint128 a_high = a >> 64, b_high = b >> 64;
  // Fits, as both high halves are below 2^32 and the sum is thus below 2^97. It counts in units of
  // 2^64, so it is split over both parts.
  const uint128 middle = a_high * b_low + b_high * a_low;
  const WideInteger ends{static_cast<std::uint64_t>(a_high * b_high), uint128{a_low} * b_low};
  return ends + WideInteger{static_cast<std::uint64_t>(middle >> 64), middle << 64};
}

std::uint64_t WideInteger::divide(std::uint64_t divisor) {
  // Long division in steps of 64 bits: a remainder is below the divisor, so the next partial
  // quotient fits 64 bits. `high` must be read before it is overwritten.
  const uint128 upper = uint128{high % divisor} << 64 | low >> 64;
  const uint128 lower = upper % divisor << 64 | static_cast<std::uint64_t>(low);
  high /= divisor;
  low = upper / divisor << 64 | lower / divisor;
  return static_cast<std::uint64_t>(lower % divisor);
}

int WideInteger::bit_width() const {
  if (high != 0) return 128 + std::bit_width(high);
  const auto upper = static_cast<std::uint64_t>(low >> 64);
  return upper != 0 ? 64 + std::bit_width(upper) : std::bit_width(static_cast<std::uint64_t>(low));
}

void ExactNumber::drop(int count) {
  constexpr int kMostAtOnce = 19;  // 10^19 is the largest power of ten in 64 bits
  while (count > 0) {
    const int step = std::min(count, kMostAtOnce);
    const auto below_first = static_cast<std::uint64_t>(kPowersOfTen[step - 1]);
    const std::uint64_t dropped = digits_.divide(static_cast<std::uint64_t>(kPowersOfTen[step]));
    // Earlier losses lie behind the present ones: 12345 less two digits remembers 4 and `more_`;
    // less another it remembers 3, and the 4 counts as `more_`.
    more_ = more_ || last_dropped_ != 0 || dropped % below_first != 0;
    last_dropped_ = dropped / below_first;
    scale_ -= step;
    count -= step;
  }
}

bool ExactNumber::rounds_away_from_zero(Rounding mode) const {
  if (last_dropped_ == 0 && !more_) return false;
  switch (mode) {
    case Rounding::HalfEven:
      // A 5 with nothing behind it is a tie, which goes to the even neighbour: 2.5 becomes 2 and
      // 3.5 becomes 4.
      return last_dropped_ > 5 || (last_dropped_ == 5 && (more_ || digits_.low % 2 != 0));
    case Rounding::HalfAwayFromZero:
      return last_dropped_ >= 5;
    case Rounding::TowardZero:
      return false;
    case Rounding::AwayFromZero:
      return true;
    case Rounding::Floor:
      return negative_;
    case Rounding::Ceiling:
      return !negative_;
  }
  std::unreachable();
}

std::optional<Decimal> ExactNumber::rounded(Rounding mode) {
  constexpr WideInteger kMax{0, Decimal::kMaxMantissa};
  // No fewer digits than these must go: log10(2) is a little more than 3/10.
  const int surplus = std::max(scale_ - Decimal::kMaxScale, (digits_.bit_width() - 97) * 3 / 10);
  if (surplus > scale_) return std::nullopt;
  drop(surplus);
  // The estimate can be a digit short: 97 bits give a surplus of 0. At the largest mantissa,
  // adding one would overflow, so another digit goes.
  while (digits_ > kMax || (digits_ == kMax && rounds_away_from_zero(mode))) {
    if (scale_ == 0) return std::nullopt;
    drop(1);
  }
  return Decimal::from_parts(digits_.low + rounds_away_from_zero(mode), scale_, negative_);
}

}  // namespace calculator
