// Remainders, bits and truth.
#include "evaluator/operators.h"
#include "evaluator/rules.h"

namespace calculator {
namespace {

using enum BinaryOperator;

/// The remainder with the divisor's sign: −7 mod 3 is 2.
Result<Decimal> floored_remainder(const Decimal& dividend, const Decimal& divisor) {
  Decimal remainder = TRY(checked_remainder(dividend, divisor));
  // The remainder starts out with the dividend's sign: −7 and 3 leave −1, and adding the divisor
  // gives 2; 7 and −3 leave 1, which becomes −2. Zero has to be left out, or 6 mod −3 would come
  // out as −3.
  if (!remainder.is_zero() && remainder.is_negative() != divisor.is_negative()) {
    remainder = TRY(checked_add(remainder, divisor));
  }
  return remainder.normalized();
}

// Shifts as unsigned, then shifts back to see whether bits were lost: 1 by 127 places comes back
// as −1, so it is out of range. `places` must be from 0 to 127, which `combine_bits` checks first.
Result<int128> shift_left(int128 value, int128 places) {
  const auto shifted = static_cast<int128>(static_cast<uint128>(value) << places);
  if (shifted >> places != value) return error_out_of_range();
  return shifted;
}

Result<int128> combine_bits(BinaryOperator op, int128 a, int128 b) {
  switch (op) {
    case BitAnd:
      return a & b;
    case BitOr:
      return a | b;
    case BitXor:
      return a ^ b;
    default:
      if (b < 0) return a;
      // A shift of a 128-bit integer by 128 or more is undefined in C++, so it has to be refused
      // before either shift runs.
      if (b > 127) return error_out_of_range();
      return op == ShiftLeft ? shift_left(a, b) : a >> b;
  }
}

}  // namespace

CalcResult modulo_values(CalcValue left, const CalcValue& right, const CalculatorConfig& config) {
  // A span of time takes on the unit of the quantity beside it, so the remainder is in that unit
  // too. This is why `left` is a copy.
  if (std::holds_alternative<Quantity>(right) && ElapsedTime::from(left)) {
    left = TRY(like(right, convert_to_unit_of(right, left, config)));
  }
  // The divisor goes into the dividend's unit: for 1 km mod 300 m it is 0.3, and 0.1 km remain.
  if (const auto divisor = TRY(measure_in_unit_of(left, right, config))) {
    return like(left, floored_remainder(TRY(magnitude_for(left, "number")), *divisor));
  }
  const auto [dividend, divisor] = TRY(operands_as_numbers(left, right));
  // Without a common unit, only a plain number as divisor keeps the left kind: 7 km mod 3 are 1
  // km. Any other divisor leaves a bare number.
  const bool keeps_kind = std::holds_alternative<Number>(right);
  return like(keeps_kind ? left : Number{}, floored_remainder(dividend, divisor));
}

CalcResult apply_bitwise_operator(BinaryOperator op, const CalcValue& left,
                                  const CalcValue& right) {
  const auto [l, r] = TRY(operands_as_numbers(left, right));
  if (!l.is_integer() || !r.is_integer()) return error_unrecognized("integer");
  const int128 bits = TRY(combine_bits(op, l.to_int128(), r.to_int128()));
  // The left operand comes first, so its radix wins when both have one. A based result holds the
  // bits as they are; a plain number must also fit in a decimal.
  for (const CalcValue* operand : {&left, &right}) {
    if (const auto* based = std::get_if<BasedInteger>(operand)) {
      return BasedInteger{bits, based->radix};
    }
  }
  const auto number = Decimal::from_int128(bits);
  if (!number) return error_out_of_range();
  return Number{*number};
}

CalcResult apply_logical_operator(BinaryOperator op, const CalcValue& left,
                                  const CalcValue& right) {
  const auto* l = std::get_if<Boolean>(&left);
  const auto* r = std::get_if<Boolean>(&right);
  if (l == nullptr || r == nullptr) return error_unrecognized("boolean");
  return Boolean{op == LogicalAnd ? l->value && r->value : l->value || r->value};
}

}  // namespace calculator
