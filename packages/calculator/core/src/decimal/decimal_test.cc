/*
 * Checks decimals against results worked out to the last digit: arithmetic, text, rounding, order,
 * and conversion from and to doubles and integers. The larger tests run through tables in which
 * decimal() reads the operands and shown() turns a result or its error into text. Comparing text
 * is stricter than comparing numbers, since 0.3 equals 0.30 by value but not in its places. Many
 * rows sit at the edges, near 2^96 or at the 28th place.
 */
#include "decimal/decimal.h"

#include <gtest/gtest.h>

#include <limits>

namespace calculator {
namespace {

constexpr std::string_view kMax = "79228162514264337593543950335";  // 2^96 - 1

// A text that does not parse is reported and goes on as zero, so the remaining rows still run.
Decimal decimal(std::string_view text) {
  const auto value = Decimal::parse(text);
  EXPECT_TRUE(value) << text;
  return value.value_or(Decimal());
}

/// The digits with their scale, or the error's text.
std::string shown(const Result<Decimal>& result) {
  return result ? result->to_string() : result.error().message();
}

// Errors are told apart by their message, which lets one column of a table hold either digits or
// an error.
constexpr std::string_view kOutOfRange = "The result is out of range";
constexpr std::string_view kDivisionByZero = "Division by zero";

TEST(Decimal, Arithmetic) {
  // Sums keep the places of the longer operand, so 1 - 1.00 is 0.00, while a quotient that ends
  // loses its zeros. Near the limit the fraction decides: the largest mantissa plus 0.4 rounds
  // back to itself, but plus 0.5 is a tie whose even neighbor is 2^96, out of range. In the
  // remainder rows, a dividend smaller than the divisor comes back unchanged, and the sign is the
  // dividend's.
  const struct {
    std::string_view a;
    char op;
    std::string_view b, result;
  } cases[] = {
      {"0.10", '+', "0.2", "0.30"},
      {"1", '-', "1.00", "0.00"},
      {"-0.5", '+', "0.25", "-0.25"},
      {kMax, '+', "1", kOutOfRange},
      {kMax, '+', "0.4", kMax},
      {kMax, '-', "0.5", "79228162514264337593543950334"},  // a tie goes to the even digit
      {kMax, '+', "0.5", kOutOfRange},
      {"7922816251426433759354395033.5", '+', "0.1", "7922816251426433759354395034"},
      {"0.0000000000000000000000000001", '+', "10000000000", "10000000000.000000000000000000"},
      {"1", '-', "0.0000000000000000000000000001", "0.9999999999999999999999999999"},

      {"0.10", '*', "0.5", "0.050"},
      {"-3", '*', "0.00", "0"},
      {"39614081257132168796771975168", '*', "2", kOutOfRange},  // 2^95
      {"281474976710656", '*', "281474976710655", "79228162514264056118567239680"},
      {"0.33333333333333", '*', "0.333333333333333", "0.1111111111111098888888888889"},
      // One rounding of the exact product: ties go to the even digit, and nothing else is a tie.
      {"0.00000000000001", '*', "0.000000000000005", "0.0000000000000000000000000000"},
      {"0.00000000000001", '*', "0.000000000000015", "0.0000000000000000000000000002"},
      {"0.00000000000001", '*', "0.0000000000000050001", "0.0000000000000000000000000001"},
      {kMax, '*', "0.1", "7922816251426433759354395033.5"},
      {kMax, '*', "0.9999999999999999999999999999", "79228162514264337593543950327"},

      {"1", '/', "3", "0.3333333333333333333333333333"},
      {"2", '/', "3", "0.6666666666666666666666666667"},
      {"1", '/', "0.3333333333333333333333333333", "3.0000000000000000000000000003"},
      {"10.00", '/', "4", "2.5"},
      {"6.00", '/', "2", "3"},
      {kMax, '/', "10", "7922816251426433759354395033.5"},
      {kMax, '/', "0.1", kOutOfRange},
      {kMax, '/', "0.5", kOutOfRange},
      {kMax, '/', "2", "39614081257132168796771975168"},  // ….5 has no room for its last digit
      {"1", '/', kMax, "0.0000000000000000000000000000"},
      {"0.0000000000000000000000000001", '/', "0.0000000000000000000000000003",
       "0.3333333333333333333333333333"},
      {"-1", '/', "0.0", kDivisionByZero},

      {"7.5", '%', "2", "1.5"},
      {"-7", '%', "3", "-1"},
      {"7", '%', "-0.03", "0.01"},
      {kMax, '%', "0.0000000000000000000000000011", "0.0000000000000000000000000008"},
      {"0.0000000000000000000000000007", '%', kMax, "0.0000000000000000000000000007"},
      {"1", '%', "0", kDivisionByZero},
  };
  for (const auto& [a, op, b, result] : cases) {
    // The five operations share one signature, so a single pointer serves the table; '%' is what
    // remains after the other signs.
    const auto operation = op == '+'   ? checked_add
                           : op == '-' ? checked_subtract
                           : op == '*' ? checked_multiply
                           : op == '/' ? checked_divide
                                       : checked_remainder;
    EXPECT_EQ(shown(operation(decimal(a), decimal(b))), result) << a << ' ' << op << ' ' << b;
  }
}

TEST(Decimal, Powers) {
  EXPECT_EQ(shown(checked_power(2, 95)), "39614081257132168796771975168");
  // 2^96 is one more than the largest mantissa, so 95 is the last exponent that fits for base 2.
  EXPECT_EQ(shown(checked_power(2, 96)), kOutOfRange);
  EXPECT_EQ(shown(checked_power(10, -28)), "0.0000000000000000000000000001");
  EXPECT_EQ(shown(checked_power(-1.5_dec, 3)), "-3.375");
  EXPECT_EQ(shown(checked_power(0, 0)), "1");
  // The power of zero is zero, and the division of 1 by it fails.
  EXPECT_EQ(shown(checked_power(0, -1)), kDivisionByZero);
}

TEST(Decimal, ScalingRoundsOnce) {
  // The product must not be rounded before the division: 1.23456 times the tiny numerator needs
  // more than 28 places, yet comes back whole. The row of three mantissas just below 2^96 has an
  // exact quotient slightly above the largest mantissa, which rounds to it. A third of the
  // smallest decimal would round to zero and is an error here.
  const struct {
    std::string_view value, numerator, denominator, result;
  } cases[] = {
      {"1", "1", "3", "0.3333333333333333333333333333"},
      {"12.5", "-0.02", "5", "-0.05"},
      {kMax, kMax, kMax, kMax},
      {kMax, "0.5", "0.25", kOutOfRange},
      {"1.23456", "0.000000000000000000000000001", "0.000000000000000000000000001", "1.23456"},
      {"0.0000000000000000000000000003", "7", "0.0000000000000000000000000021", "1"},
      {"79228162514264337593543950334", "79228162514264337593543950333",
       "79228162514264337593543950332", kMax},
      {"0.0000000000000000000000000001", "1", "3", kOutOfRange},
      {"1", "1", "0", kDivisionByZero},
  };
  for (const auto& [value, numerator, denominator, result] : cases) {
    EXPECT_EQ(shown(scale_above_zero(decimal(value), decimal(numerator), decimal(denominator))),
              result)
        << value;
  }
}

TEST(Decimal, VanishingAmountsAreReported) {
  const Decimal tiny = decimal("0.000000000000001");
  // The product is 1e-30, which rounds to zero at 28 places.
  EXPECT_EQ(shown(multiply_above_zero(tiny, tiny)), kOutOfRange);
  // A zero factor makes zero the true result, so this is no error.
  EXPECT_EQ(shown(multiply_above_zero(tiny, 0)), "0");
  EXPECT_EQ(shown(divide_above_zero(tiny, decimal(kMax))), kOutOfRange);
}

TEST(Decimal, Text) {
  // The long fractions are rounded at the 28th place. The last one is half a unit there plus a
  // distant 1, which makes it more than a tie and rounds it up; a tie would have gone to zero.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"-12.50", "-12.50"},
      {".5", "0.5"},
      {"5.", "5"},
      {"-0.0", "0"},
      {kMax, kMax},
      {"0.016666666666666666666666666666666666666", "0.0166666666666666666666666667"},
      {"0.00000000000000000000000000005000000000000000000000000001",
       "0.0000000000000000000000000001"},
  };
  for (const auto& [text, result] : cases) {
    const auto value = Decimal::parse(text);
    EXPECT_EQ(value ? value->to_string() : "nothing", result) << text;
  }
  // Signs other than a minus, exponents and spaces are refused, and so is a text without digits.
  // 79228162514264337593543950335.5 fails because its tie rounds up to 2^96.
  for (const char* text : {"", "-", ".", "+1", "1.2.3", "1e2", " 1",
                           "79228162514264337593543950336", "79228162514264337593543950335.5",
                           "1000000000000000000000000000000000000000000000000000000000000"}) {
    EXPECT_FALSE(Decimal::parse(text)) << text;
  }
}

TEST(Decimal, Rounding) {
  using enum Rounding;
  // Positive and negative rows differ in Floor and Ceiling, which go by direction and not by
  // distance from zero: -2.5 becomes -3 and -2. A carry may add a digit, as from 9.95 to 10.0, and
  // a number with fewer places than asked for is not padded.
  const struct {
    std::string_view number;
    int places;
    std::array<std::string_view, 6> results;  // in the order of the modes
  } cases[] = {
      {"2.5", 0, {"2", "3", "2", "3", "2", "3"}},
      {"-2.5", 0, {"-2", "-3", "-2", "-3", "-3", "-2"}},
      {"0.3501", 1, {"0.4", "0.4", "0.3", "0.4", "0.3", "0.4"}},
      {"-0.3499", 1, {"-0.3", "-0.3", "-0.3", "-0.4", "-0.4", "-0.3"}},
      {"9.95", 1, {"10.0", "10.0", "9.9", "10.0", "9.9", "10.0"}},
      {"1.20", 5, {"1.20", "1.20", "1.20", "1.20", "1.20", "1.20"}},
  };
  for (const auto& [number, places, results] : cases) {
    for (const Rounding mode :
         {HalfEven, HalfAwayFromZero, TowardZero, AwayFromZero, Floor, Ceiling}) {
      // The mode's value is the index of its column, so the columns must keep the order of the
      // enumerators.
      EXPECT_EQ(decimal(number).round(places, mode).to_string(),
                results[static_cast<std::size_t>(mode)])
          << number << " in mode " << static_cast<int>(mode);
    }
  }
}

TEST(Decimal, ComparesByValue) {
  // The scales differ while the values rise, so the positions alone give the expected order.
  // Giving the largest mantissa 28 more places takes more than 128 bits, which the comparison has
  // to handle for both signs.
  const std::string_view ascending[] = {"-79228162514264337593543950335",
                                        "-1.5",
                                        "-0.0000000000000000000000000001",
                                        "0.00",
                                        "0.0000000000000000000000000001",
                                        "1.49",
                                        "1.5",
                                        "79228162514264337593543950335"};
  // Takes each pair in both directions, and each number with itself.
  for (std::size_t i = 0; i < std::size(ascending); ++i) {
    for (std::size_t j = 0; j < std::size(ascending); ++j) {
      EXPECT_EQ(decimal(ascending[i]) <=> decimal(ascending[j]), i <=> j)
          << ascending[i] << " and " << ascending[j];
    }
  }
  EXPECT_EQ(decimal("1.50"), 1.5_dec);
  EXPECT_EQ(-Decimal(0), Decimal(0));
  EXPECT_EQ(decimal("1.50").normalized().scale(), 1);
  // Only zeros of the fraction go; those of a whole number are part of its value.
  EXPECT_EQ(decimal("100").normalized().scale(), 0);
}

TEST(Decimal, FromDoubles) {
  // One double, three conversions. 1.9 × 1.05 is slightly below 1.995 in binary: the exact column
  // shows that, the other two round it away. For 100000000000000.5 the first column drops the half
  // to the even digit, while the price still has room for it. At 4503599627370494.5 the price has
  // no such room and rounds the half up to 495, where the first column goes to the even 494.
  // Doubles too large for a decimal, infinity and NaN are errors in each column, but the tiny
  // 5e-324 becomes zero.
  const struct {
    double value;
    std::string_view fifteen_digits, exact, price;
  } cases[] = {
      {0.1, "0.1", "0.1000000000000000055511151231", "0.1"},
      {0.1 + 0.2, "0.3", "0.3000000000000000444089209850", "0.3"},
      {-2.0 / 3, "-0.666666666666667", "-0.6666666666666666296592325125", "-0.666666666666667"},
      {-0.0, "0", "0", "0"},
      {1e20, "100000000000000000000", "100000000000000000000", "100000000000000000000"},
      // Ties of the binary value, which has no more digits than these.
      {0.500000000000002220446049250313080847263336181640625, "0.500000000000002",
       "0.5000000000000022204460492503", "0.500000000000002"},
      {100000000000000.5, "100000000000000", "100000000000000.5", "100000000000000.5"},
      {100000000000001.5, "100000000000002", "100000000000001.5", "100000000000001.5"},
      {4503599627370494.5, "4503599627370494", "4503599627370494.5", "4503599627370495"},
      {1.9 * 1.05, "1.995", "1.9949999999999998845368054390", "1.995"},
      {149.57, "149.57", "149.56999999999999317878973670", "149.57"},  // more than 28 digits
      {0x1p-40, "0.000000000000909494701772928", "0.0000000000009094947017729282",
       "0.000000000000909494701772928"},
      {5e-324, "0", "0.0000000000000000000000000000", "0"},
      {1e300, kOutOfRange, kOutOfRange, kOutOfRange},
      {std::numeric_limits<double>::infinity(), kOutOfRange, kOutOfRange, kOutOfRange},
      {std::numeric_limits<double>::quiet_NaN(), kOutOfRange, kOutOfRange, kOutOfRange},
  };
  for (const auto& [value, fifteen_digits, exact, price] : cases) {
    EXPECT_EQ(shown(decimal_from_f64(value)), fifteen_digits);
    EXPECT_EQ(shown(exact_decimal_from_f64(value)), exact);
    EXPECT_EQ(shown(price_from_f64(value)), price);
  }
}

TEST(Decimal, ToOtherNumbers) {
  EXPECT_EQ(decimal("0.1").to_double(), 0.1);
  // The 28 digits that 0.1 expands to lead back to the same double.
  EXPECT_EQ(decimal("0.1000000000000000055511151231").to_double(), 0.1);
  // A double holds 53 significant bits, so 2^96 - 1 moves to its nearest neighbor, 2^96.
  EXPECT_EQ(decimal("-79228162514264337593543950335").to_double(), -0x1p96);
  // The fraction is cut off before the range is checked, so the .9 below the lowest value does no
  // harm.
  EXPECT_EQ(decimal("-9223372036854775808.9").to_int64(), std::numeric_limits<std::int64_t>::min());
  EXPECT_EQ(decimal("9223372036854775808").to_int64(), std::nullopt);
  // The lowest int64 has no positive counterpart, so this reaches the edge of the constructor's
  // negation.
  EXPECT_EQ(Decimal(std::numeric_limits<std::int64_t>::min()).to_string(), "-9223372036854775808");
  EXPECT_EQ(Decimal::from_int128(int128{1} << 96), std::nullopt);
  EXPECT_EQ(Decimal::from_int128(-(int128{1} << 95))->to_string(),
            "-39614081257132168796771975168");
  // The fraction keeps the sign of the number.
  EXPECT_EQ(decimal("-2.75").fraction(), -0.75_dec);
  // Places do not matter as long as they are zeros.
  EXPECT_TRUE(decimal("3.00").is_integer());
  EXPECT_FALSE(decimal("3.01").is_integer());
}

}  // namespace
}  // namespace calculator
