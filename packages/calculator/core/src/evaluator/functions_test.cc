// Functions of single values and of lists.
#include <gtest/gtest.h>

#include <cmath>

#include "evaluator/evaluator.h"

namespace calculator {
namespace {

// The text must be a valid number, as the result is used without a check.
Decimal decimal(std::string_view text) { return *Decimal::parse(text); }

/// A number as digits, a `Float` with an "f", anything else by its kind; or the error's text.
std::string shown(const CalcResult& result) {
  // Errors become text too, so one table column can hold both results and failures.
  if (!result) return result.error().message();
  if (const auto* number = std::get_if<Float>(&*result)) {
    char text[32];
    // The last "f" is a literal mark, not part of the format, so infinity is shown as "inff".
    std::snprintf(text, sizeof text, "%.6gf", number->value);
    return text;
  }
  if (const auto* text = std::get_if<RawString>(&*result)) return text->text;
  // Kind and unit are lost here, so tests that care about them compare whole CalcResult values
  // instead.
  return value_magnitude(*result).value().to_string();
}

// The text is taken from the error itself, so a change of wording does not break the tests.
std::string near(std::string_view subject) { return error_unrecognized(subject).error().message(); }
const std::string kOutOfRange = error_out_of_range().error().message();
const std::string kDivisionByZero = error_division_by_zero().error().message();

TEST(Functions, Rounding) {
  // Halves go away from zero, so -2.5 becomes -3. Down means towards negative infinity, so -2.1
  // also becomes -3. A step of zero is a division by zero.
  const struct {
    std::string_view number, step;
    RoundingMode mode;
    std::string result;
  } cases[] = {
      {"2.5", "1", RoundingMode::Nearest, "3"}, {"-2.5", "1", RoundingMode::Nearest, "-3"},
      {"2.1", "1", RoundingMode::Up, "3"},      {"-2.1", "1", RoundingMode::Down, "-3"},
      {"17", "5", RoundingMode::Nearest, "15"}, {"5", "0", RoundingMode::Nearest, kDivisionByZero},
  };
  for (const auto& [number, step, mode, result] : cases) {
    EXPECT_EQ(shown(round_value(Number{decimal(number)}, decimal(step), mode)), result) << number;
  }
  const auto percentage = Percentage{0.333_dec};
  // Steps and places count in percent, not in the stored fraction: 33.3% to the nearest 5 is 35%,
  // stored as 0.35.
  EXPECT_EQ(round_value(percentage, 5, RoundingMode::Nearest), CalcResult(Percentage{0.35_dec}));
  EXPECT_EQ(round_to_decimal_places(percentage, 0, RoundingMode::Up),
            CalcResult(Percentage{0.34_dec}));
  EXPECT_EQ(shown(round_to_decimal_places(Number{2.345_dec}, 2, RoundingMode::Nearest)), "2.35");
  // More places than the number has leave it unchanged, even when the count is huge.
  EXPECT_EQ(shown(round_to_decimal_places(Number{1.2_dec}, 4'000'000'000, RoundingMode::Nearest)),
            "1.2");
  EXPECT_EQ(shown(round_to_decimal_places(Boolean{}, 2, RoundingMode::Nearest)), near("dp"));
}

TEST(Functions, KindsAreKept) {
  // The percent of a percentage divides once more by 100: 50% becomes 0.5%.
  EXPECT_EQ(percent_of_value(Percentage{0.5_dec}), CalcResult(Percentage{0.005_dec}));
  EXPECT_EQ(shown(percent_of_value(Timespan{5})), near("percent"));
  EXPECT_EQ(abs_value(Timespan{-5}), CalcResult(Timespan{5}));
  EXPECT_EQ(negate(Float{1e300}), CalcResult(Float{-1e300}));
  // A Float can be negated but has no abs here, and the refusal names the function.
  EXPECT_EQ(shown(abs_value(Float{1e300})), near("abs"));
  // The bounds may come in either order. A value inside them keeps its own kind and does not take
  // that of a bound.
  EXPECT_EQ(clamp_value(Multiplier{5}, Number{10}, Number{1}, {}), CalcResult(Multiplier{5}));
  EXPECT_EQ(clamp_value(Number{50}, Number{10}, Number{1}, {}), CalcResult(Number{10}));
}

TEST(Functions, Combinatorics) {
  // 27! is still exact, 28! becomes a Float, and 171! is beyond the largest double. A fraction
  // uses the gamma function: 0.5! is half the square root of pi, about 0.886.
  const std::pair<std::string_view, std::string> factorials[] = {
      {"0", "1"},
      {"5", "120"},
      {"27", "10888869450418352160768000000"},
      {"28", "3.04888e+29f"},
      {"171", "inff"},
      {"4000000000", "inff"},
      {"0.5", "0.886226925452758"},
      {"-3", near("factorial of a negative number")},
  };
  for (const auto& [number, result] : factorials) {
    EXPECT_EQ(shown(factorial(Number{decimal(number)})), result) << number;
  }
  // Choosing all but one from 2^64 - 1 must be as quick as choosing one, and gives n again. One
  // more than that n is refused. Unlike a factorial, a selection too large for a double is out of
  // range and not infinite.
  const struct {
    std::string_view n, k;
    bool permutations;
    std::string result;
  } selections[] = {
      {"5", "2", false, "10"},
      {"10", "3", true, "720"},
      {"10", "0", false, "1"},
      {"3", "5", false, "0"},
      {"18446744073709551615", "18446744073709551614", false, "18446744073709551615"},
      {"200", "100", false, "9.05485e+58f"},
      {"3000", "1500", false, kOutOfRange},
      {"2.5", "1", false, near("choose")},
      {"18446744073709551616", "1", true, near("choose")},
  };
  for (const auto& [n, k, permutations, result] : selections) {
    EXPECT_EQ(shown(choose(decimal(n), decimal(k), permutations)), result) << n << ' ' << k;
  }
}

TEST(Functions, PrimeNumbers) {
  for (const char* prime : {"2", "97", "2305843009213693951", "1000000000000000000000000103",
                            "79228162514264337593543950319"}) {
    EXPECT_TRUE(is_prime(decimal(prime))) << prime;
  }
  // 561 is a Carmichael number (3 · 11 · 17), and the next two pass strong probable prime tests
  // for several small bases, so a check with too few bases would call them prime. Negative numbers
  // and fractions are simply not prime.
  for (const char* other : {"1", "0", "-7", "2.5", "561", "3215031751", "3317044064679887385961981",
                            "79228162514264337593543950335"}) {
    EXPECT_FALSE(is_prime(decimal(other))) << other;
  }
}

TEST(Functions, Radix) {
  // 255 is 7 · 36 + 3, hence "73".
  EXPECT_EQ(shown(convert_to_radix(Number{255}, 36)), "73");
  EXPECT_EQ(shown(convert_to_radix(Number{-35}, 36)), "-Z");
  EXPECT_EQ(shown(convert_to_radix(Number{0}, 7)), "0");
  EXPECT_EQ(shown(convert_to_radix(Number{1.5_dec}, 3)), near("base"));
  // 2^100 fits the 128-bit integer, yet changing its radix is out of range.
  const BasedInteger large{int128{1} << 100, Radix::Binary};
  EXPECT_EQ(shown(to_integer_value(large, Radix::Octal)), kOutOfRange);
  EXPECT_EQ(to_integer_value(Number{255}, Radix::Hexadecimal),
            CalcResult(BasedInteger{255, Radix::Hexadecimal}));
}

TEST(Functions, LogarithmsAndRoots) {
  EXPECT_EQ(shown(decimal_log_base(8, 2)), "3");
  EXPECT_EQ(shown(decimal_log_base(10, 2)), "3.32192809488736");
  // Base 1 has a logarithm of zero, and must be recognized by value even when written with
  // trailing zeros.
  EXPECT_EQ(shown(decimal_log_base(8, decimal("1.00"))), kOutOfRange);
  EXPECT_EQ(shown(decimal_log_base(0, 10)), kOutOfRange);
  // An odd root of a negative number is real, an even one is not. A degree of 0.5 squares, and a
  // degree of 0 would divide by zero.
  EXPECT_EQ(shown(decimal_nth_root(-27, 3)), "-3");
  EXPECT_EQ(shown(decimal_nth_root(-16, 2)), kOutOfRange);
  EXPECT_EQ(shown(decimal_nth_root(16, 0.5_dec)), "256");
  EXPECT_EQ(shown(decimal_nth_root(16, 0)), kDivisionByZero);

  EXPECT_EQ(parse_log_base("log₁₆"), 16);
  EXPECT_EQ(parse_log_base("log5"), 5);
  // Refused are a missing base, bases 1 and 0, trailing text, 2^32 as one more than 32 bits hold,
  // and a subscript cut off inside its UTF-8 bytes.
  for (const char* name : {"log", "log₁", "log₀", "log₂x", "log₄₂₉₄₉₆₇₂₉₆", "log\xE2\x82"}) {
    EXPECT_FALSE(parse_log_base(name)) << name;
  }
  EXPECT_EQ(lookup_math_function("∜")(16), 2);
  EXPECT_EQ(lookup_math_function("asin"), nullptr);
  EXPECT_EQ(lookup_inverse_trig_function("acot")(1), std::atan(1));
}

TEST(Functions, Aggregates) {
  // The deviation is that of a sample: the squares add up to 32, and 32 / 7 has the root 2.138.
  // Dividing by one less than the count is why a single value fails. The gcd takes decimals: 1.5
  // and 2.50 count as 15 and 25 tenths, giving 0.5.
  const struct {
    std::string_view word;
    std::vector<std::string_view> values;
    std::string result;
  } cases[] = {
      {"total", {"1", "2", "3"}, "6"},
      {"count", {"1", "2", "3"}, "3"},
      {"median", {"3", "1", "2"}, "2"},
      {"median", {"4", "1", "3", "2"}, "2.5"},
      {"median", {"-79228162514264337593543950335", "79228162514264337593543950335"}, "0"},
      {"halfway", {"2", "8"}, "5"},
      {"midpoint", {"1", "2", "3"}, near("midpoint")},
      {"std dev", {"2", "4", "4", "4", "5", "5", "7", "9"}, "2.1380899352994"},
      {"standard deviation", {"1"}, near("stdev")},
      {"smaller", {"3", "2"}, "2"},
      {"max", {"3", "2"}, "3"},
      {"gcd", {"-4", "6"}, "2"},
      {"gcf", {"1.5", "2.50"}, "0.5"},
      {"greatest common divisor", {"0", "5"}, "5"},
      {"lcm", {"2", "3", "4"}, "12"},
      {"lcm", {"0", "5"}, "0"},
      {"lcm", {"79228162514264337593543950335", "79228162514264337593543950334"}, kOutOfRange},
      {"gcd", {"79228162514264337593543950335", "0.1"}, near("gcd")},
      {"sum", {}, near("sum")},
  };
  for (const auto& [word, texts, result] : cases) {
    std::vector<CalcValue> values;
    for (const std::string_view text : texts) values.push_back(Number{decimal(text)});
    // Each word goes through the name lookup first, so a row checks both the name and the
    // calculation; an unknown word makes the test fail.
    EXPECT_EQ(shown(evaluate_aggregate(aggregate_kind_from_word(word).value(), values, {})), result)
        << word;
  }
  EXPECT_FALSE(aggregate_kind_from_word("stdev"));

  // Texts compare in dictionary order: "a", "ab", "b".
  const std::vector<CalcValue> texts = {RawString{"b"}, RawString{"a"}, RawString{"ab"}};
  EXPECT_EQ(shown(evaluate_aggregate(Aggregate::Max, texts, {})), "b");
  EXPECT_EQ(shown(evaluate_aggregate(Aggregate::Lesser, texts, {})), "a");
  EXPECT_EQ(shown(evaluate_aggregate(Aggregate::Count, texts, {})), near("count"));
  // A single text is counted by characters, not bytes: "é" takes two bytes in UTF-8 but counts
  // once.
  EXPECT_EQ(shown(evaluate_aggregate(Aggregate::Count, {RawString{"héllo"}}, {})), "5");
}

}  // namespace
}  // namespace calculator
