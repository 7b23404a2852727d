// Between decimals and doubles.
#include <cmath>

#include "decimal/decimal.h"
#include "decimal/exact_number.h"

namespace calculator {
namespace {

/// |value| = digits / 10^scale, and `more` when that isn't all.
struct BinaryExpansion {
  uint128 digits = 0;
  int scale = 0;
  bool more = false;
};

/// Exact as far as one place beyond the last that a Decimal can have. Nothing when the whole part
/// needs more than 96 bits, or `value` is no number.
std::optional<BinaryExpansion> expand(double value) {
  if (!(std::abs(value) < 0x1p96)) return std::nullopt;
  if (value == 0) return BinaryExpansion{};
  int exponent = 0;
  auto digits = static_cast<std::uint64_t>(std::ldexp(std::frexp(std::abs(value), &exponent), 53));
  exponent -= 53;
  const int zeros = __builtin_ctzll(digits);
  digits >>= zeros;
  exponent += zeros;
  if (exponent >= 0) return BinaryExpansion{uint128{digits} << exponent};

  // digits / 2^n = digits × 5^n / 10^n, and digits × 5^29 still fits 128 bits.
  constexpr int kLastPlace = Decimal::kMaxScale + 1;
  const int places = std::min(-exponent, kLastPlace);
  const uint128 product = digits * (kPowersOfTen[places] >> places);
  const int surplus_bits = std::min(-exponent - places, 127);
  const uint128 kept = product >> surplus_bits;
  return BinaryExpansion{kept, places, kept << surplus_bits != product};
}

}  // namespace

bool equal_but_for_rounding(double a, double b) {
  constexpr double kRounding = 1e-12;
  return std::abs(a - b) <= kRounding * std::abs(b);
}

Result<Decimal> decimal_from_f64(double value) {
  const auto exact = expand(value);
  if (!exact) return error_out_of_range();
  constexpr int kSignificantDigits = 15;
  int surplus = 0;
  while (surplus < exact->scale && exact->digits >= kPowersOfTen[kSignificantDigits + surplus]) {
    ++surplus;
  }
  ExactNumber number(exact->digits, exact->scale, value < 0, exact->more);
  number.drop(surplus);
  return number.rounded()->normalized();
}

Result<Decimal> exact_decimal_from_f64(double value) {
  const auto exact = expand(value);
  if (!exact) return error_out_of_range();
  ExactNumber number(exact->digits, exact->scale, value < 0, exact->more);
  return *number.rounded(Rounding::HalfAwayFromZero);
}

Result<Decimal> price_from_f64(double value) {
  const Decimal exact = TRY(exact_decimal_from_f64(value));
  uint128 digits = exact.mantissa();
  int scale = exact.scale();
  for (; digits >> 52 != 0 && scale > 0; --scale) digits = (digits + 5) / 10;
  return Decimal::from_parts(digits, scale, exact.is_negative()).normalized();
}

double Decimal::to_double() const {
  if (is_zero()) return 0;
  // Two numbers that a double holds exactly have a correctly rounded quotient.
  constexpr int kLargestExactPower = 22;
  if (mantissa() < uint128{1} << 53 && scale_ <= kLargestExactPower) {
    const double magnitude = static_cast<double>(low_) / static_cast<double>(kPowersOfTen[scale_]);
    return negative_ ? -magnitude : magnitude;
  }
  // At least 61 binary digits, which are rounded once; the last also tells whether more follow.
  const uint128 power_of_five = kPowersOfTen[scale_] >> scale_;
  const int shift = 128 - WideInteger{0, mantissa()}.bit_width();
  const uint128 dividend = mantissa() << shift;
  const uint128 quotient = dividend / power_of_five;
  const bool more = quotient * power_of_five != dividend;
  const double magnitude = std::ldexp(static_cast<double>(quotient | more), -shift - scale_);
  return negative_ ? -magnitude : magnitude;
}

}  // namespace calculator
