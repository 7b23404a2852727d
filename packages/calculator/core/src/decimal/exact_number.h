// The exact result of an operation before it becomes a Decimal. It is rounded once, whatever was
// cut off on the way, so that no tie is ever made by an earlier rounding.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>

#include "decimal/decimal.h"

namespace calculator {

/// 10^0 to 10^38.
inline constexpr auto kPowersOfTen = [] {
  std::array<uint128, 39> powers{1};
  for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
  return powers;
}();

/// 192 bits: the product of two mantissas.
struct WideInteger {
  std::uint64_t high = 0;
  uint128 low = 0;

  /// Both factors must be below 2^96.
  static WideInteger product(uint128 a, uint128 b);
  /// Divides in place and returns the remainder.
  std::uint64_t divide(std::uint64_t divisor);
  int bit_width() const;

  friend WideInteger operator+(const WideInteger& a, const WideInteger& b) {
    const uint128 low = a.low + b.low;
    return {a.high + b.high + (low < a.low), low};
  }
  friend WideInteger operator-(const WideInteger& a, const WideInteger& b) {
    return {a.high - b.high - (a.low < b.low), a.low - b.low};
  }
  friend auto operator<=>(const WideInteger&, const WideInteger&) = default;
};

/// ±digits / 10^scale, where the scale may exceed what a Decimal holds. `more` says that the true
/// value lies a little further from zero; digits must then still be dropped, by `drop` or because
/// the number is too long for a Decimal.
class ExactNumber {
 public:
  ExactNumber(WideInteger digits, int scale, bool negative, bool more = false)
      : digits_(digits), scale_(scale), negative_(negative), more_(more) {}
  ExactNumber(uint128 digits, int scale, bool negative, bool more = false)
      : ExactNumber(WideInteger{0, digits}, scale, negative, more) {}

  /// Cuts off digits at the end; they still count when the number is rounded.
  void drop(int count);
  /// With as many places as fit; nothing when the whole part doesn't fit.
  std::optional<Decimal> rounded(Rounding mode = Rounding::HalfEven);

 private:
  bool rounds_away_from_zero(Rounding mode) const;

  WideInteger digits_;
  int scale_;
  bool negative_;
  std::uint64_t last_dropped_ = 0;  // the first digit behind `digits_`
  bool more_;                       // whether anything but zeros follows that digit
};

}  // namespace calculator
