// Factorials, selections and prime numbers.
#include <algorithm>
#include <cmath>

#include "evaluator/operators.h"

namespace calculator {
namespace {

/// The number of ways to take `count` of `n` things, while it fits; `ordered` ones each count.
std::optional<Decimal> exact_selections(std::uint64_t n, std::uint64_t count, bool ordered) {
  uint128 result = 1;
  for (std::uint64_t i = 1; i <= count; ++i) {
    // The product comes before the division because only then is there no remainder: after step i
    // the result is the number of ways to take i things. For 2 of 5 it runs 5, then 5 × 4 / 2 =
    // 10; ordered, it ends at 20.
    if (__builtin_mul_overflow(result, uint128{n - i + 1}, &result)) return std::nullopt;
    if (!ordered) result /= i;
  }
  // No value here makes the callers turn to floating point.
  if (result > Decimal::kMaxMantissa) return std::nullopt;
  return Decimal::from_parts(result, 0, false);
}

double approximate_selections(std::uint64_t n, std::uint64_t count, bool ordered) {
  double result = 1;
  for (std::uint64_t i = 1; i <= count; ++i) {
    const auto factor = static_cast<double>(n - i + 1);
    // Dividing each factor first keeps the running product smaller than multiplying everything out
    // would.
    result *= ordered ? factor : factor / static_cast<double>(i);
  }
  return result;
}

/// a × b modulo n, for numbers below 2^96.
uint128 multiply_modulo(uint128 a, uint128 b, uint128 n) {
  // When both are below 2^64 the product fits 128 bits and needs no splitting.
  if ((a | b) >> 64 == 0) return a * b % n;
  uint128 result = 0;
  // Takes b in 32-bit parts from the highest down. With a and the remainder below 2^96, neither
  // the shift by 32 bits nor the product with one part can leave 128 bits.
  for (int shift = 64; shift >= 0; shift -= 32) {
    const auto part = static_cast<std::uint32_t>(b >> shift);
    result = ((result << 32) % n + a * part % n) % n;
  }
  return result;
}

/// Whether n, which is odd, passes the Miller-Rabin test to this base.
bool is_probable_prime(uint128 n, uint128 base) {
  uint128 exponent = n - 1;
  int halvings = 0;
  // Splits n - 1 into an odd exponent and a power of two: for 13, 12 is 3 × 2², with two halvings.
  for (; exponent % 2 == 0; exponent /= 2) ++halvings;
  uint128 power = 1;
  // Raises the base to the odd exponent by repeated squaring, reduced modulo n at every step.
  for (uint128 square = base % n; exponent != 0; exponent /= 2) {
    if (exponent % 2 != 0) power = multiply_modulo(power, square, n);
    square = multiply_modulo(square, square, n);
  }
  if (power == 1) return true;
  // A prime must reach n - 1 in one of these squarings unless the power was already 1. For 13 and
  // base 2, the power is 8, and 64 modulo 13 is 12, so it passes.
  for (; halvings > 0; --halvings) {
    if (power == n - 1) return true;
    power = multiply_modulo(power, power, n);
  }
  return false;
}

}  // namespace

CalcResult factorial(const CalcValue& value) {
  const Decimal number = TRY(magnitude_for(value, "factorial"));
  if (number.is_negative()) return error_unrecognized("factorial of a negative number");
  // n! is the number of ordered ways to take all n things. Fractions and products too large for a
  // Decimal go to the gamma function, where gamma(n + 1) equals n!.
  if (const auto n = number.is_integer() ? number.to_int64() : std::nullopt) {
    const auto things = static_cast<std::uint64_t>(*n);
    if (const auto exact = exact_selections(things, things, true)) return Number{*exact};
  }
  return value_from_f64(std::tgamma(number.to_double() + 1));
}

CalcResult choose(const Decimal& n, const Decimal& k, bool permutations) {
  constexpr uint128 kMaxOperand = ~std::uint64_t{0};
  for (const Decimal& operand : {n, k}) {
    // These limits make the casts to 64 bits below exact.
    if (!operand.is_integer() || operand.is_negative() ||
        operand.truncated().mantissa() > kMaxOperand) {
      return error_unrecognized("choose");
    }
  }
  if (n < k) return Number{};
  const auto things = static_cast<std::uint64_t>(n.to_int128());
  const auto taken = static_cast<std::uint64_t>(k.to_int128());
  // Unordered, taking 98 of 100 is the same as leaving 2, so the shorter way is counted. With
  // order the two differ, and every step is needed.
  const std::uint64_t count = permutations ? taken : std::min(taken, things - taken);
  constexpr std::uint64_t kMostSteps = 1100;
  // Bounds the loops of both the exact and the approximate count.
  if (count > kMostSteps) return error_out_of_range();
  if (const auto exact = exact_selections(things, count, permutations)) return Number{*exact};
  const double approximate = approximate_selections(things, count, permutations);
  if (!std::isfinite(approximate)) return error_out_of_range();
  return Float{approximate};
}

bool is_prime(const Decimal& number) {
  if (!number.is_integer() || number <= 1) return false;
  const auto n = static_cast<uint128>(number.to_int128());
  constexpr int kBases[] = {2,  3,  5,  7,  11, 13, 17, 19, 23, 29,
                            31, 37, 41, 43, 47, 53, 59, 61, 67, 71};
  for (const int base : kBases) {
    // Settles small divisors at once, and the listed primes themselves. It also leaves n odd, as
    // is_probable_prime requires, and larger than every base.
    if (n % base == 0) return n == static_cast<unsigned>(base);
  }
  // One failed base proves that n is composite, and the search stops there.
  return std::ranges::all_of(kBases, [n](int base) { return is_probable_prime(n, base); });
}

}  // namespace calculator
