// The calculator's number: an exact decimal of up to 28 or 29 digits.
#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "calc_error.h"

namespace calculator {

using int128 = __int128;
using uint128 = unsigned __int128;

enum class Rounding : std::uint8_t {
  HalfEven,
  HalfAwayFromZero,
  TowardZero,
  AwayFromZero,
  Floor,
  Ceiling,
};

/// ±mantissa / 10^scale with a mantissa below 2^96 and a scale of 0 to 28. Numbers compare by
/// value: 1.0 equals 1.00, and zero has no sign. Operations that can leave the range are the free
/// functions below; they are exact where the result fits and otherwise round half to even to as
/// many places as do fit.
class Decimal {
 public:
  static constexpr int kMaxScale = 28;
  static constexpr uint128 kMaxMantissa = (uint128{1} << 96) - 1;

  constexpr Decimal() = default;
  template <std::integral Integer>
  requires(sizeof(Integer) <= 8 && !std::same_as<Integer, bool>) constexpr Decimal(
      Integer value)  // NOLINT: a whole number is a decimal
      : low_(value < 0 ? std::uint64_t{0} - static_cast<std::uint64_t>(value)
                       : static_cast<std::uint64_t>(value)),
        negative_(value < 0) {}

  /// The mantissa must be at most `kMaxMantissa`, the scale 0 to `kMaxScale`.
  static constexpr Decimal from_parts(uint128 mantissa, int scale, bool negative) {
    Decimal result;
    result.low_ = static_cast<std::uint64_t>(mantissa);
    result.high_ = static_cast<std::uint32_t>(mantissa >> 64);
    result.scale_ = static_cast<std::uint8_t>(scale);
    result.negative_ = negative && mantissa != 0;
    return result;
  }
  /// Nothing when the absolute value is 2^96 or more.
  static std::optional<Decimal> from_int128(int128 value);

  /// "-12.50", also ".5" and "5."; more digits than fit are rounded. Nothing for any other text and
  /// for numbers that are too large.
  static std::optional<Decimal> parse(std::string_view text);

  constexpr uint128 mantissa() const { return uint128{high_} << 64 | low_; }
  constexpr int scale() const { return scale_; }
  constexpr bool is_zero() const { return low_ == 0 && high_ == 0; }
  constexpr bool is_negative() const { return negative_; }
  constexpr bool is_positive() const { return !negative_ && !is_zero(); }
  bool is_integer() const;
  bool is_odd_integer() const;
  /// Digits of the mantissa: 3 for 12.5 and for 0.125.
  int digit_count() const;

  constexpr Decimal operator-() const { return from_parts(mantissa(), scale_, !negative_); }
  constexpr Decimal abs() const { return from_parts(mantissa(), scale_, false); }
  /// The same value without trailing zeros in its fraction.
  Decimal normalized() const;
  /// Rounded to at most `places` fraction digits; a scale that is smaller already stays.
  Decimal round(int places, Rounding mode = Rounding::HalfEven) const;
  Decimal truncated() const { return round(0, Rounding::TowardZero); }
  Decimal floor() const { return round(0, Rounding::Floor); }
  Decimal fraction() const;

  /// The nearest double.
  double to_double() const;
  /// Without the fraction.
  int128 to_int128() const;
  /// Without the fraction; nothing when that does not fit.
  std::optional<std::int64_t> to_int64() const;
  /// Plain notation with `scale()` fraction digits.
  std::string to_string() const;

  friend std::strong_ordering operator<=>(const Decimal& a, const Decimal& b) {
    const bool alike = a.scale_ == b.scale_ && !a.negative_ && !b.negative_;
    return alike ? a.mantissa() <=> b.mantissa() : compare(a, b);
  }
  friend bool operator==(const Decimal& a, const Decimal& b) { return (a <=> b) == 0; }

 private:
  static std::strong_ordering compare(const Decimal& a, const Decimal& b);

  std::uint64_t low_ = 0;
  std::uint32_t high_ = 0;
  std::uint8_t scale_ = 0;
  bool negative_ = false;
};

/// A decimal written in the code, checked when it is compiled: `459.67_dec`.
consteval Decimal operator""_dec(const char* digits) {
  uint128 mantissa = 0;
  int scale = 0;
  bool fraction = false;
  for (; *digits != '\0'; ++digits) {
    if (*digits == '\'') continue;
    if (*digits == '.') {
      fraction = true;
      continue;
    }
    if (*digits < '0' || *digits > '9') throw "a decimal literal has digits and one point";
    mantissa = mantissa * 10 + static_cast<unsigned>(*digits - '0');
    scale += fraction;
    if (mantissa > Decimal::kMaxMantissa || scale > Decimal::kMaxScale) throw "too many digits";
  }
  return Decimal::from_parts(mantissa, scale, false);
}

Result<Decimal> checked_add(const Decimal& a, const Decimal& b);
Result<Decimal> checked_subtract(const Decimal& a, const Decimal& b);
Result<Decimal> checked_multiply(const Decimal& a, const Decimal& b);
/// The quotient, with as many places as fit when it does not end.
Result<Decimal> checked_divide(const Decimal& dividend, const Decimal& divisor);
/// The remainder of the division toward zero; it has the dividend's sign.
Result<Decimal> checked_remainder(const Decimal& dividend, const Decimal& divisor);
/// Squares and products; a negative exponent divides 1 by the power.
Result<Decimal> checked_power(const Decimal& base, int exponent);
/// a + factor × b.
Result<Decimal> add_scaled(const Decimal& a, const Decimal& factor, const Decimal& b);

/// For amounts that must not silently vanish: out of range as well when the result is too small to
/// be told from zero.
Result<Decimal> multiply_above_zero(const Decimal& a, const Decimal& b);
Result<Decimal> divide_above_zero(const Decimal& dividend, const Decimal& divisor);
/// value × numerator / denominator, rounded once.
Result<Decimal> scale_above_zero(const Decimal& value, const Decimal& numerator,
                                 const Decimal& denominator);

/// Whether two numbers differ by no more than a relative 1e-12, as roundings leave it.
bool equal_but_for_rounding(double a, double b);

/// The three roads from a double. They round differently, and callers rely on it.
/// 15 significant digits of the exact binary value, ties to even, without trailing zeros.
Result<Decimal> decimal_from_f64(double value);
/// Every digit of the binary value that fits: 0.1 is 0.1000000000000000055511151231.
Result<Decimal> exact_decimal_from_f64(double value);
/// As many digits as 52 bits hold; from the exact value one after the other is rounded away, halves
/// up. 1.9 × 1.05 is 1.995.
Result<Decimal> price_from_f64(double value);

}  // namespace calculator
