#include "evaluator/operators.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace calculator {
namespace {

using enum BinaryOperator;

constexpr double kInfinity = std::numeric_limits<double>::infinity();

Decimal decimal(std::string_view text) { return *Decimal::parse(text); }
Number number(std::string_view text) { return {decimal(text)}; }
BasedInteger hex(int128 value) { return {value, Radix::Hexadecimal}; }

/// 10 June 2026, noon, with a dollar worth 0.5 euros.
CalculatorConfig config() {
  CalculatorConfig config;
  config.clock =
      std::make_shared<FixedClock>(absl::FromUnixSeconds(1781092800), TimeZone::fixed(0));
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
    EXPECT_TRUE(result == expected)
        << "row " << row << " gives " << describe(result) << " instead of " << describe(expected);
    ++row;
  }
}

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
      {Float{1}, Modulo, Number{1}, error_unrecognized("operand")},
  });
}

TEST(Operators, IntegersAndTruth) {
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
  const Number third{*checked_divide(1, 3)};
  const Number two_thirds{*checked_divide(2, 3)};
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

}  // namespace
}  // namespace calculator
