// Checked arithmetic. Small numbers, which are nearly all that people type, stay within 128 bits.
#include <algorithm>

#include "decimal/decimal.h"
#include "decimal/exact_number.h"

namespace calculator {
namespace {

Result<Decimal> in_range(const std::optional<Decimal>& result) {
  if (!result) return error_out_of_range();
  return *result;
}

bool fits_64_bits(uint128 value) { return value >> 64 == 0; }

/// Long division of ±dividend / 10^scale, several digits at a time, until it ends or has more
/// digits than can be kept. The scale may be out of a Decimal's range.
Result<Decimal> divide(const WideInteger& dividend, int scale, bool negative, uint128 divisor) {
  WideInteger digits{0, dividend.low / divisor};
  uint128 remainder = dividend.low % divisor;
  // A product of two mantissas has up to 192 bits. The upper half is divided first, then the lower
  // half follows 32 bits at a time: the remainder stays below the 96-bit divisor, so shifted by 32
  // it still fits 128.
  if (dividend.high != 0) {
    digits = {static_cast<std::uint64_t>(dividend.high / divisor), 0};
    remainder = dividend.high % divisor;
    for (int bit = 96; bit >= 0; bit -= 32) {
      remainder = remainder << 32 | static_cast<std::uint32_t>(dividend.low >> bit);
      digits.low = digits.low << 32 | remainder / divisor;
      remainder %= divisor;
    }
  }
  // A negative scale goes on even without a remainder, because a Decimal's scale starts at 0. For
  // 1 / 3, two rounds of 18 digits give 36 threes at scale 36, past both limits, and rounding then
  // cuts them to 28.
  while ((remainder != 0 || scale < 0) && digits <= WideInteger{0, Decimal::kMaxMantissa} &&
         scale <= Decimal::kMaxScale) {
    // 10^18 is below 2^60 and 10^9 below 2^30, so the products stay under 2^124 and 2^126.
    const int step = fits_64_bits(digits.low | divisor) ? 18 : 9;
    remainder *= kPowersOfTen[step];
    digits.low = digits.low * kPowersOfTen[step] + remainder / divisor;
    remainder %= divisor;
    scale += step;
  }
  // The last argument tells that something follows the digits; otherwise they could pass for an
  // exact tie.
  const auto quotient = ExactNumber(digits, scale, negative, remainder != 0).rounded();
  // Only a quotient that ended loses its trailing zeros: 10.00 / 4 is 250 at scale 2 and becomes
  // 2.5.
  if (quotient && remainder == 0) return quotient->normalized();
  return in_range(quotient);
}

}  // namespace

Result<Decimal> checked_add(const Decimal& a, const Decimal& b) {
  // From here on, a has at least as many places as b, so only b needs extending.
  if (a.scale() < b.scale()) return checked_add(b, a);
  const int shift = a.scale() - b.scale();
  // A mantissa below 2^64 times at most 10^18 stays under 2^124, which leaves int128 room for the
  // sum and its sign.
  if (shift == 0 || (shift <= 18 && fits_64_bits(b.mantissa()))) {
    const auto left = static_cast<int128>(a.mantissa());
    const auto right = static_cast<int128>(b.mantissa() * kPowersOfTen[shift]);
    const int128 sum = (a.is_negative() ? -left : left) + (b.is_negative() ? -right : right);
    const auto digits = static_cast<uint128>(sum < 0 ? -sum : sum);
    if (digits <= Decimal::kMaxMantissa) return Decimal::from_parts(digits, a.scale(), sum < 0);
    // A sum that is too long gives up places: 7922816251426433759354395033.5 + 0.1 has the
    // mantissa 2^96 and becomes 7922816251426433759354395034.
    return in_range(ExactNumber(digits, a.scale(), sum < 0).rounded());
  }
  const WideInteger left{0, a.mantissa()};
  const WideInteger right = WideInteger::product(b.mantissa(), kPowersOfTen[shift]);
  if (a.is_negative() == b.is_negative()) {
    return in_range(ExactNumber(left + right, a.scale(), a.is_negative()).rounded());
  }
  return in_range(left > right ? ExactNumber(left - right, a.scale(), a.is_negative()).rounded()
                               : ExactNumber(right - left, a.scale(), b.is_negative()).rounded());
}

Result<Decimal> checked_subtract(const Decimal& a, const Decimal& b) { return checked_add(a, -b); }

Result<Decimal> checked_multiply(const Decimal& a, const Decimal& b) {
  if (a.is_zero() || b.is_zero()) return Decimal();
  const int scale = a.scale() + b.scale();
  const bool negative = a.is_negative() != b.is_negative();
  // The OR has a bit above the 64th when either factor has one. Two factors below 2^64 have a
  // product within 128 bits.
  if (fits_64_bits(a.mantissa() | b.mantissa())) {
    const uint128 digits = a.mantissa() * b.mantissa();
    if (digits <= Decimal::kMaxMantissa && scale <= Decimal::kMaxScale) {
      return Decimal::from_parts(digits, scale, negative);
    }
  }
  return in_range(
      ExactNumber(WideInteger::product(a.mantissa(), b.mantissa()), scale, negative).rounded());
}

Result<Decimal> checked_divide(const Decimal& dividend, const Decimal& divisor) {
  if (divisor.is_zero()) return error_division_by_zero();
  if (dividend.is_zero()) return Decimal();
  return divide(WideInteger{0, dividend.mantissa()}, dividend.scale() - divisor.scale(),
                dividend.is_negative() != divisor.is_negative(), divisor.mantissa());
}

Result<Decimal> checked_remainder(const Decimal& dividend, const Decimal& divisor) {
  if (divisor.is_zero()) return error_division_by_zero();
  const int scale = std::max(dividend.scale(), divisor.scale());
  uint128 digits = dividend.mantissa();
  uint128 modulus = divisor.mantissa();
  if (const int shift = scale - divisor.scale(); shift > 0) {
    // Compares by division because the extended divisor may not fit 128 bits. If it exceeds the
    // dividend, the dividend is the remainder; if not, the multiplication below cannot overflow.
    if (modulus > digits / kPowersOfTen[shift]) return dividend;
    modulus *= kPowersOfTen[shift];
  }
  digits %= modulus;
  // Extends the dividend in steps and reduces after each, which keeps the digits small and the
  // remainder the same. 7 % -0.03 has the modulus 3: 7 leaves 1, then 100 leaves 1, which is 0.01.
  for (int shift = scale - dividend.scale(); shift > 0;) {
    const int step = std::min(shift, 9);
    digits = digits * kPowersOfTen[step] % modulus;
    shift -= step;
  }
  return Decimal::from_parts(digits, scale, dividend.is_negative());
}

Result<Decimal> checked_power(const Decimal& base, int exponent) {
  // The power is worked out first, so one that is out of range fails even though its inverse would
  // be tiny, and zero ends in a division by zero.
  if (exponent < 0) return checked_divide(1, TRY(checked_power(base, -exponent)));
  Decimal result = 1;
  // One squaring for each further bit of the exponent: -1.5 to the power 3 takes -1.5, then 2.25 ×
  // -1.5 = -3.375. Returning before the next squaring keeps a square that nobody needs from
  // failing.
  for (Decimal square = base;; square = TRY(checked_multiply(square, square))) {
    if (exponent % 2 != 0) result = TRY(checked_multiply(result, square));
    exponent /= 2;
    if (exponent == 0) return result;
  }
}

Result<Decimal> add_scaled(const Decimal& a, const Decimal& factor, const Decimal& b) {
  return checked_add(a, TRY(checked_multiply(factor, b)));
}

Result<Decimal> multiply_above_zero(const Decimal& a, const Decimal& b) {
  const Decimal product = TRY(checked_multiply(a, b));
  if (product.is_zero() && !a.is_zero() && !b.is_zero()) return error_out_of_range();
  return product;
}

Result<Decimal> divide_above_zero(const Decimal& dividend, const Decimal& divisor) {
  const Decimal quotient = TRY(checked_divide(dividend, divisor));
  if (quotient.is_zero() && !dividend.is_zero()) return error_out_of_range();
  return quotient;
}

Result<Decimal> scale_above_zero(const Decimal& value, const Decimal& numerator,
                                 const Decimal& denominator) {
  if (denominator.is_zero()) return error_division_by_zero();
  if (value.is_zero() || numerator.is_zero()) return Decimal();
  const bool negative = value.is_negative() != numerator.is_negative();
  // The product stays whole in the wide integer, so value × numerator may itself be out of a
  // Decimal's range as long as the quotient is not.
  const Decimal result = TRY(divide(WideInteger::product(value.mantissa(), numerator.mantissa()),
                                    value.scale() + numerator.scale() - denominator.scale(),
                                    negative != denominator.is_negative(), denominator.mantissa()));
  if (result.is_zero()) return error_out_of_range();
  return result;
}

}  // namespace calculator
