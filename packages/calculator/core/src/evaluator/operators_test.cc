/*
 * Runs tables of operand pairs through `apply_binary_operator` and compares each outcome, value or
 * error, with the one written in the row. `check` walks a table and builds a new `config` for each
 * row, so rates and today's date are fixed and rows share no state. Equality covers the kind of a
 * value as well as its size, so a row also settles whether an answer is a Number, a Float or a
 * Quantity. One test calls `comparable_magnitude` directly, since that yields a bare decimal.
 */
#include "evaluator/operators.h"
#include "units/unit_literal.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace calculator {
namespace {

using enum BinaryOperator;

constexpr UnitRef km{"kilometers"_unit}, m{"meters"_unit}, kg{"kilograms"_unit};
constexpr UnitRef hours{"hours"_unit}, minutes{"minutes"_unit}, seconds{"seconds"_unit};
constexpr UnitRef px{"pixel"_unit}, rem{"rem"_unit};
constexpr double kInfinity = std::numeric_limits<double>::infinity();

// The parse result is dereferenced unchecked, so the text must be a valid decimal.
Decimal decimal(std::string_view text) { return *Decimal::parse(text); }
Number number(std::string_view text) { return {decimal(text)}; }
BasedInteger hex(int128 value) { return {value, Radix::Hexadecimal}; }

/// 10 June 2026, noon, with a dollar worth 0.5 euros.
CalculatorConfig config() {
  CalculatorConfig config;
  // A fixed clock gives the Durations rows, which build dates from clock times, the same day on
  // every run.
  config.clock =
      std::make_shared<FixedClock>(absl::FromUnixSeconds(1781092800), TimeZone::fixed(0));
  // Rates count units per dollar: 12 EUR is 24 USD.
  config.currency_rates = {{"USD", 1}, {"EUR", 0.5_dec}};
  config.rem_to_px_rate = 10;
  return config;
}

struct Case {
  CalcValue left;
  BinaryOperator op;
  CalcValue right;
  CalcResult result;
};

// The kind's index is printed because values of different kinds can have equal magnitudes, as
// Number{15} and hex(15) do.
std::string describe(const CalcResult& result) {
  if (!result) return result.error().message();
  const auto magnitude = value_magnitude(*result);
  return "kind " + std::to_string(result->index()) + ", " +
         (magnitude ? magnitude->to_string() : "no magnitude");
}

void check(std::initializer_list<Case> cases) {
  int row = 0;
  for (const auto& [left, op, right, expected] : cases) {
    const CalcResult result = apply_binary_operator(op, left, right, config());
    // An expectation, not an assertion, lets the rows after a failed one still run; `row` counts
    // from 0.
    EXPECT_TRUE(result == expected)
        << "row " << row << " gives " << describe(result) << " instead of " << describe(expected);
    ++row;
  }
}

// A percentage added to a number is a share of it, so 10 + 10 % is 11, but on the left it counts
// as its fraction: 10 % + 1 is 1.1. The last two rows have results of 1e-40 and 1e-30, which come
// back as Float instead of vanishing to zero.
TEST(Operators, Numbers) {
  check({
      {number("0.1"), Add, number("0.2"), number("0.3")},
      {number("10"), Add, Percentage{0.1_dec}, number("11")},
      {Percentage{0.1_dec}, Subtract, Percentage{0.05_dec}, Percentage{0.05_dec}},
      {Percentage{0.1_dec}, Add, Number{1}, number("1.1")},
      {Number{1}, Add, FlaggedDecimal{2}, Number{3}},
      {Boolean{true}, Add, Number{1}, error_unrecognized("addition")},
      {Number{50}, Multiply, Percentage{0.2_dec}, Number{10}},
      {Percentage{0.2_dec}, Multiply, Percentage{0.2_dec}, Percentage{0.04_dec}},
      {Multiplier{2}, Multiply, Percentage{0.5_dec}, Multiplier{1}},
      {Multiplier{2}, Multiply, Number{2}, error_unrecognized("multiplication")},
      {Boolean{true}, Multiply, Percentage{0.5_dec}, error_unrecognized("percent")},
      {Percentage{0.5_dec}, Divide, Percentage{0.2_dec}, number("2.5")},
      {Number{5}, Divide, Percentage{0.2_dec}, Number{25}},
      {Number{5}, Divide, Number{0}, error_division_by_zero()},
      {Number{5}, Divide, Boolean{true}, error_unrecognized("operand")},
      {number("0.00000000000000000001"), Multiply, number("0.00000000000000000001"), Float{1e-40}},
      {number("0.00000000000000000001"), Divide, number("10000000000"), Float{1e-20 / 1e10}},
  });
}

// A Float result returns to Number where a decimal can hold it, as 0.1 + 0.2 does, and stays Float
// at 1e301 or 2e-40. Combined with a Quantity it has to become a decimal, because that is what a
// Quantity stores.
TEST(Operators, FloatingPoint) {
  check({
      {Float{0.1}, Add, number("0.2"), number("0.3")},
      {Float{1e300}, Multiply, Number{10}, Float{1e301}},
      {Float{1e-40}, Multiply, Number{2}, Float{2e-40}},
      {Float{1}, Divide, Number{0}, error_division_by_zero()},
      {Float{0}, Power, Number{-1}, Float{kInfinity}},
      {Float{-8}, Power, number("0.5"), error_out_of_range()},
      {Float{NAN}, Equal, Float{NAN}, Boolean{false}},
      {Float{NAN}, NotEqual, Float{NAN}, Boolean{true}},
      {Float{1e300}, Greater, Number{1}, Boolean{true}},
      {Float{1e300}, Modulo, Number{1}, error_unrecognized("operand")},
      {Float{1e-12}, Multiply, Quantity{5, km}, Quantity{decimal("0.000000000005"), km}},
      {Float{1e-12}, Add, Quantity{5, km}, Quantity{decimal("5.000000000001"), km}},
  });
}

// Modulo takes the sign of the divisor: -7 mod 3 is 2 and 7 mod -3 is -2. A radix on either side
// carries over to a whole result, but 255 / 2 gives the plain Number 127.5.
TEST(Operators, IntegersAndTruth) {
  // A based integer can hold 2^100 where a Number already fails at 2^96, yet such a large one is
  // refused as an operand of BitAnd or Add. Shifting -9 right by 1 rounds -4.5 down to -5.
  check({
      {Number{-7}, Modulo, Number{3}, Number{2}},
      {Number{7}, Modulo, Number{-3}, Number{-2}},
      {number("7.5"), Modulo, Number{2}, number("1.5")},
      {Percentage{0.5_dec}, Modulo, Number{0}, error_division_by_zero()},
      {hex(0xFF), BitAnd, Number{15}, hex(15)},
      {Number{1}, BitOr, BasedInteger{2, Radix::Binary}, BasedInteger{3, Radix::Binary}},
      {Number{-1}, BitXor, Number{5}, Number{-6}},
      {number("1.5"), BitOr, Number{1}, error_unrecognized("integer")},
      {Number{1}, ShiftLeft, Number{-3}, Number{1}},
      {Number{1}, ShiftLeft, Number{127}, error_out_of_range()},
      {hex(1), ShiftLeft, Number{128}, error_out_of_range()},
      {hex(1), ShiftLeft, Number{100}, hex(int128{1} << 100)},
      {hex(int128{1} << 100), BitAnd, Number{1}, error_unrecognized("operand")},
      {hex(int128{1} << 100), Add, Number{1}, error_out_of_range()},
      {Number{1}, ShiftLeft, Number{96}, error_out_of_range()},
      {Number{-9}, ShiftRight, Number{1}, Number{-5}},
      {hex(255), Add, Number{1}, hex(256)},
      {Number{1}, Subtract, hex(255), hex(-254)},
      {hex(255), Multiply, number("0.5"), number("127.5")},
      {Number{2}, Multiply, hex(255), hex(510)},
      {hex(255), Divide, Number{2}, number("127.5")},
      {Boolean{true}, LogicalAnd, Boolean{false}, Boolean{false}},
      {Boolean{true}, LogicalOr, Number{1}, error_unrecognized("boolean")},
      {Boolean{true}, Equal, Number{1}, Boolean{true}},
      {Boolean{true}, Equal, Boolean{true}, Boolean{true}},
      {Boolean{true}, Greater, Boolean{false}, error_unrecognized("operand")},
      {Percentage{0.1_dec}, Less, Percentage{0.2_dec}, error_unrecognized("percentage comparison")},
  });
}

TEST(Operators, Powers) {
  // Both quotients are rounded decimals, so the rows with base -8 also test that an exponent
  // merely close to a fraction is recognized.
  const Number third{*checked_divide(1, 3)};
  const Number two_thirds{*checked_divide(2, 3)};
  // 10^28 still fits a decimal and 10^29 does not. The exponent 1001 lies beyond the range of
  // exact whole powers, so that row checks the sign on the floating-point path.
  check({
      {Number{2}, Power, Number{10}, Number{1024}},
      {Number{2}, Power, Number{-2}, number("0.25")},
      {Number{10}, Power, Number{28}, number("10000000000000000000000000000")},
      {Number{10}, Power, Number{29}, Float{1e29}},
      {number("0.1"), Power, Number{11}, Float{std::pow(0.1, 11)}},
      {Number{0}, Power, Number{5}, Number{0}},
      {Number{0}, Power, Number{-1}, error_out_of_range()},
      {Number{2}, Power, number("0.5"), number("1.4142135623731")},
      {Number{-2}, Power, Number{1001}, Float{-std::pow(2, 1001)}},
      {Number{-8}, Power, third, Number{-2}},
      {Number{-8}, Power, two_thirds, Number{4}},
      {Number{-4}, Power, number("0.5"), error_out_of_range()},
      {Percentage{0.2_dec}, Power, Number{2}, number("0.04")},
      {Boolean{true}, Power, Number{2}, error_unrecognized("operand")},
  });
}

// Sums take the unit of the left operand: 1 km + 300 m is 1.3 km, while 300 m + 1 km is 1300 m.
// For modulo a plain left number stays plain, and a Timespan takes the unit on its right.
TEST(Operators, Quantities) {
  const CalculatorConfig settings = config();
  // Dividing 5 km by 0 hours gives a rate without a value, and the error appears only once that
  // rate is multiplied. In the rate quotient 10 m/s is 36 km/h, hence 60/36. A pace of 300 seconds
  // per km over 10 km is 3000 seconds, or 50 minutes.
  check({
      {Quantity{1, km}, Add, Quantity{300, m}, Quantity{1.3_dec, km}},
      {Quantity{300, m}, Add, Quantity{1, km}, Quantity{1300, m}},
      {Quantity{1, km}, Add, Quantity{1, kg}, error_incompatible_units()},
      {Quantity{1, rem}, Add, Quantity{10, px}, Quantity{2, rem}},
      {Quantity{10, km}, Modulo, Number{3}, Quantity{1, km}},
      {Number{10}, Modulo, Quantity{3, km}, Number{1}},
      {Timespan{5400}, Modulo, Quantity{1, hours}, Quantity{0.5_dec, hours}},
      {Quantity{1, km}, Equal, Quantity{1000, m}, Boolean{true}},
      {Quantity{1, km}, Less, Quantity{1, kg}, error_incompatible_units()},
      {Quantity{1, rem}, Equal, Quantity{10, px}, Boolean{true}},
      {Quantity{1, hours}, Less, Timespan{5400}, Boolean{true}},
      {Quantity{2, km}, Multiply, FlaggedDecimal{2}, Number{4}},
      {Quantity{5, km}, Divide, FlaggedDecimal{2}, error_unrecognized("division")},
      {Quantity{1, km}, Divide, Quantity{500, m}, Number{2}},
      {Quantity{5, km}, Divide, Percentage{0.2_dec}, Quantity{25, km}},
      {Quantity{5, km}, Divide, Quantity{0, hours}, UnitRate{{}, km, hours}},
      {Quantity{100, km}, Divide, Timespan{7200}, UnitRate{50, km, hours}},
      {Quantity{decimal("0.00000000000000000001"), km}, Divide, number("10000000000"),
       error_out_of_range()},
      {UnitRate{60, km, hours}, Multiply, Quantity{2, hours}, Quantity{120, km}},
      {UnitRate{{}, km, hours}, Multiply, Quantity{2, hours}, error_division_by_zero()},
      {Number{2}, Divide, UnitRate{4, km, hours}, UnitRate{0.5_dec, hours, km}},
      {UnitRate{60, km, hours}, Divide, UnitRate{10, m, seconds}, Number{*checked_divide(60, 36)}},
      {Pace{300, km}, Multiply, Quantity{10, km}, Quantity{50, minutes}},
      {Quantity{3, m}, Power, Number{2}, Quantity{9, {"squareMeters"_unit}}},
      {Quantity{9, {"squareMeters"_unit}}, Power, number("0.5"), Quantity{3, m}},
      {Quantity{0.00001_dec, m}, Power, Number{3},
       Quantity{decimal("0.000000000000001"), {"cubicMeters"_unit}}},
      {Quantity{4, m}, Power, number("0.5"), error_incompatible_units()},
      {Quantity{2, km}, Power, Number{200}, error_out_of_range()},
      {Number{2}, Power, Quantity{3, km}, Quantity{8, km}},
      {Quantity{2, km}, Power, Quantity{3, km}, error_incompatible_units()},
  });
}

// For a size against a transfer rate only the amount is converted: 10 megabytes per second beside
// 1 gigabyte reads as 0.01. Where no conversion applies, as for 2 kg beside 1 km, the number
// passes through unchanged.
TEST(Operators, SecondAmountsAreComparedInTheFirstUnit) {
  const struct {
    CalcValue first, second;
    Decimal magnitude;
  } cases[] = {
      {Quantity{1, km}, Quantity{500, m}, 0.5_dec},
      {Quantity{1, hours}, Timespan{1800}, 0.5_dec},
      {TextUnitQuantity{1, "USD"}, TextUnitQuantity{1, "EUR"}, 2},
      {Quantity{1, {"gigabytes"_unit}}, UnitRate{10, {"megabytes"_unit}, seconds}, 0.01_dec},
      {Quantity{1, {"gigabytes"_unit}}, Quantity{10, {"megabytesPerSecond"_unit}}, 0.01_dec},
      {UnitRate{60, km, hours}, UnitRate{1, km, minutes}, 60},
      {Quantity{1, km}, Quantity{2, kg}, 2},
      {Quantity{1, km}, Number{3}, 3},
  };
  for (const auto& [first, second, magnitude] : cases) {
    // Wrapping the expected magnitude in a Result makes a returned error a plain mismatch.
    EXPECT_EQ(comparable_magnitude(first, second, config()), Result<Decimal>(magnitude))
        << describe(first) << " and " << describe(second);
  }
}

// Sums of money take the currency on the right, unlike lengths: 5 USD is 2.5 EUR, plus 3 EUR makes
// 5.5 EUR.
TEST(Operators, Money) {
  check({
      {TextUnitQuantity{5, "USD"}, Add, TextUnitQuantity{3, "EUR"},
       TextUnitQuantity{5.5_dec, "EUR"}},
      {TextUnitQuantity{5, "USD"}, Less, TextUnitQuantity{5, "EUR"}, Boolean{true}},
      {TextUnitQuantity{12, "USD"}, Divide, Quantity{4, kg}, TextUnitRate{3, "USD", kg}},
      {TextUnitRate{3, "USD", kg}, Multiply, Quantity{2000, {"grams"_unit}},
       TextUnitQuantity{6, "USD"}},
      {TextUnitQuantity{12, "EUR"}, Divide, TextUnitRate{6, "USD", kg}, Quantity{4, kg}},
  });
}

TEST(Operators, Durations) {
  // 34200 seconds is 9:30. With the last field true, adding a plain 2 means two hours and gives
  // today's 11:30; adding 15 passes midnight and stays a Timespan of 88200 seconds.
  const Timespan half_past_nine{34200, 0, true};
  const auto today_at = [](int hour, int minute) {
    // The clock comes from the same `config` that `check` uses, so both agree on which day today
    // is.
    return Date{*clock_time_today(hour * 3600 + minute * 60, *config().clock)};
  };
  // Mixed units give a Timespan, 7200 + 1800 = 9000 seconds, while equal units keep theirs. After
  // hours, `m` is taken as minutes. Frames are added by time: 24 frames at 24 per second last one
  // second, which is 30 frames at 30.
  check({
      {Quantity{2, hours}, Add, Quantity{30, minutes}, Timespan{9000}},
      {Quantity{2, hours}, Add, Quantity{30, m}, Timespan{9000}},
      {Quantity{2, hours}, Add, Quantity{3, hours}, Quantity{5, hours}},
      {Number{3}, Add, Timespan{9000}, error_unrecognized("addition")},
      {Number{2}, Multiply, Timespan{90}, Timespan{180}},
      {Timespan{60, 1}, Multiply, Number{3}, Quantity{180, seconds}},
      {Timespan{90}, Multiply, Timespan{90}, error_unrecognized("multiplication")},
      {Number{3}, Multiply, Laptime{80}, Laptime{240}},
      {Quantity{3, hours}, Divide, Number{2}, Timespan{5400}},
      {Quantity{3, seconds}, Divide, Number{2}, Quantity{1.5_dec, seconds}},
      {Laptime{80}, Divide, Timespan{80}, error_unrecognized("division")},
      {Frametime{60, 30}, Add, Frametime{24, 24}, Frametime{90, 30}},
      {half_past_nine, Add, Number{2}, today_at(11, 30)},
      {half_past_nine, Add, Number{15}, Timespan{88200, 0, true}},
      {half_past_nine, Subtract, half_past_nine, Timespan{0, 0, true}},
      {half_past_nine, Less, today_at(9, 31), Boolean{true}},
      {today_at(12, 0), Subtract, half_past_nine, Timespan{9000}},
  });
}

}  // namespace
}  // namespace calculator
