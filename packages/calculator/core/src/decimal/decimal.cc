/*
 * Works out a decimal's properties, roundings, order and whole-number conversions from its
 * mantissa and scale. Nothing here changes an object: results are new values, and from_parts drops
 * the sign of a zero. The conversions that may not fit return nothing instead.
 */
#include "decimal/decimal.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "decimal/exact_number.h"

namespace calculator {

std::optional<Decimal> Decimal::from_int128(int128 value) {
  // Negates as unsigned, since the lowest int128 has no positive counterpart.
  const uint128 magnitude =
      value < 0 ? uint128{0} - static_cast<uint128>(value) : static_cast<uint128>(value);
  if (magnitude > kMaxMantissa) return std::nullopt;
  return from_parts(magnitude, 0, value < 0);
}

bool Decimal::is_integer() const { return scale_ == 0 || mantissa() % kPowersOfTen[scale_] == 0; }

int Decimal::digit_count() const {
  // Counts the powers of ten up to the mantissa: 125 has 1, 10 and 100, so 3 digits. Zero has none
  // and counts as 1.
  const auto* above = std::ranges::upper_bound(kPowersOfTen, mantissa());
  return std::max(static_cast<int>(above - kPowersOfTen.begin()), 1);
}

bool Decimal::is_odd_integer() const {
  return is_integer() && mantissa() / kPowersOfTen[scale_] % 2 != 0;
}

Decimal Decimal::normalized() const {
  uint128 digits = mantissa();
  if (digits == 0) return {};
  int scale = scale_;
  // Strips 16 zeros at a time, then 8, 4, 2 and 1. An odd mantissa cannot end in a zero, so the
  // test for that spares a division.
  for (int zeros = 16; zeros > 0; zeros /= 2) {
    while (scale >= zeros && digits % 2 == 0 && digits % kPowersOfTen[zeros] == 0) {
      digits /= kPowersOfTen[zeros];
      scale -= zeros;
    }
  }
  return from_parts(digits, scale, negative_);
}

Decimal Decimal::round(int places, Rounding mode) const {
  if (scale_ <= places) return *this;
  ExactNumber number(mantissa(), scale_, negative_);
  number.drop(scale_ - places);
  // At least one digit has been dropped, so the result fits and is there.
  return *number.rounded(mode);
}

Decimal Decimal::fraction() const {
  if (scale_ == 0) return {};
  return from_parts(mantissa() % kPowersOfTen[scale_], scale_, negative_);
}

int128 Decimal::to_int128() const {
  const auto whole =
      static_cast<int128>(scale_ == 0 ? mantissa() : mantissa() / kPowersOfTen[scale_]);
  return negative_ ? -whole : whole;
}

std::optional<std::int64_t> Decimal::to_int64() const {
  using Limits = std::numeric_limits<std::int64_t>;
  const int128 whole = to_int128();
  if (whole < Limits::min() || whole > Limits::max()) return std::nullopt;
  return static_cast<std::int64_t>(whole);
}

std::strong_ordering Decimal::compare(const Decimal& a, const Decimal& b) {
  if (a.negative_ != b.negative_) return b.negative_ <=> a.negative_;
  // Of two negative numbers the one further from zero is less, so they trade places.
  const Decimal& left = a.negative_ ? b : a;
  const Decimal& right = a.negative_ ? a : b;
  if (left.scale_ == right.scale_) return left.mantissa() <=> right.mantissa();
  // The one with fewer places gets as many as the other. If that takes more than 128 bits, it is
  // the greater one.
  const int places = right.scale_ - left.scale_;
  uint128 extended = (places > 0 ? left : right).mantissa();
  // 1.5 and 1.49 compare as 150 and 149.
  if (__builtin_mul_overflow(extended, kPowersOfTen[std::abs(places)], &extended)) {
    return places <=> 0;
  }
  return places > 0 ? extended <=> right.mantissa() : left.mantissa() <=> extended;
}

}  // namespace calculator
