/*
 * Decides how a binary operator is carried out. Two plain numbers are calculated as decimals at
 * once. If a `Float` takes part, doubles are tried first, then the scaling of a value by the
 * `Float`, and last the functions for the kinds of values. Other pairs go to those functions
 * directly, except that two quantities may first have their ounces settled and work days in a
 * product are first fitted to the rate beside them. Results return to decimals wherever these can
 * hold them.
 */
#include "evaluator/operators.h"

#include <cmath>

#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

using enum BinaryOperator;

// Relies on the order of the enumerators: the comparisons must stay together, from `Less` to
// `NotEqual`.
bool is_comparison(BinaryOperator op) { return op >= Less && op <= NotEqual; }

/// An operand of floating-point arithmetic.
std::optional<double> as_double(const CalcValue& value) {
  if (const auto* number = std::get_if<Float>(&value)) return number->value;
  if (const auto* number = std::get_if<Number>(&value)) return number->value.to_double();
  return std::nullopt;
}

/// For pairs in which a number that no decimal can hold takes part.
Reading<CalcValue> apply_to_doubles(BinaryOperator op, const CalcValue& left,
                                    const CalcValue& right) {
  const auto a = as_double(left), b = as_double(right);
  if (!a || !b) return not_mine;
  if (is_comparison(op)) return Boolean{comparison_holds(op, *a <=> *b)};
  switch (op) {
    case Add:
      return value_from_f64(*a + *b);
    case Subtract:
      return value_from_f64(*a - *b);
    case Multiply:
      return value_from_f64(*a * *b);
    case Divide:
      // Checked here because a division of doubles by zero would give infinity or NaN instead of
      // an error.
      if (*b == 0) return error_division_by_zero();
      return value_from_f64(*a / *b);
    case Power:
      return value_from_f64(std::pow(*a, *b));
    default:
      return not_mine;
  }
}

/// 5 km × 10^-30 and 5 km ÷ 10^30.
Reading<CalcValue> scale_by_float(BinaryOperator op, const CalcValue& left,
                                  const CalcValue& right) {
  if (op != Multiply && op != Divide) return not_mine;
  // In a product the `Float` may stand on either side, but in a quotient only on the right, since
  // a number divided by 5 km is no length. For 5 km ÷ 10^30 the whole is 5 km and the new size 5 ×
  // 10^-30.
  const bool factor_first = op == Multiply && std::holds_alternative<Float>(left);
  const CalcValue& whole = factor_first ? right : left;
  const auto* factor = std::get_if<Float>(factor_first ? &left : &right);
  const auto size = value_magnitude(whole);
  if (factor == nullptr || !size) return not_mine;
  const double value = size->to_double();
  const auto scaled =
      decimal_from_f64(op == Multiply ? value * factor->value : value / factor->value);
  // A size that no decimal can hold, or that has shrunk to zero from something else, is declined;
  // the caller then tries the functions for the kinds.
  if (!scaled || (scaled->is_zero() && !size->is_zero())) return not_mine;
  return value_with_magnitude(whole, *scaled);
}

/// A `Float` with the digits that a decimal has for it; other values as they are.
CalcValue as_number(const CalcValue& value) {
  // A `Float` without a magnitude stays a `Float`, and the operator's own function has to accept
  // or refuse it.
  const auto magnitude = value_magnitude(value);
  return std::holds_alternative<Float>(value) && magnitude ? Number{*magnitude} : value;
}

/// The four operators on plain numbers; all others are in the tables of the operators.
CalcResult apply_to_numbers(BinaryOperator op, const Decimal& left, const Decimal& right) {
  switch (op) {
    case Add:
      return Number{TRY(checked_add(left, right))};
    case Subtract:
      return Number{TRY(checked_subtract(left, right))};
    case Multiply:
      return like_product(Number{}, left, right);
    // This is division: the caller lets only the first four operators through.
    default:
      return like_quotient(Number{}, left, right);
  }
}

CalcResult apply_by_kinds(BinaryOperator op, const CalcValue& left, const CalcValue& right,
                          const CalculatorConfig& config) {
  switch (op) {
    case Add:
      return add_values(left, right, config);
    case Subtract:
      return subtract_values(left, right, config);
    case Multiply:
      return multiply_values(left, right);
    case Divide:
      return divide_values(left, right, config);
    case Modulo:
      return modulo_values(left, right, config);
    case Power:
      return power_values(left, right);
    case BitAnd:
    case BitOr:
    case BitXor:
    case ShiftLeft:
    case ShiftRight:
      return apply_bitwise_operator(op, left, right);
    case Less:
    case Greater:
    case LessOrEqual:
    case GreaterOrEqual:
    case Equal:
    case NotEqual:
      return compare_values(op, left, right, config);
    case LogicalAnd:
    case LogicalOr:
      return apply_logical_operator(op, left, right);
  }
  // The switch names each operator and has no default, so a compiler can warn when a new one lacks
  // a case. Getting here is undefined behaviour.
  std::unreachable();
}

bool is_work_days(const Quantity* quantity) {
  return quantity != nullptr && quantity->unit.row == "weekdays"_unit;
}

}  // namespace

// NaN is an error, but a failure to make a decimal is not: the value then stays a `Float`, so very
// large results survive.
CalcResult value_from_f64(double value) {
  if (std::isnan(value)) return error_out_of_range();
  return number_from_f64(value).value_or(Float{value});
}

CalcResult apply_binary_operator(BinaryOperator op, const CalcValue& left, const CalcValue& right,
                                 const CalculatorConfig& config) {
  const auto* l = std::get_if<Number>(&left);
  const auto* r = std::get_if<Number>(&right);
  // `op <= Divide` stands for the four basic operators, so they must remain the first enumerators.
  // Other operators on two numbers go on to `apply_by_kinds`.
  if (l != nullptr && r != nullptr && op <= Divide) return apply_to_numbers(op, l->value, r->value);
  if (std::holds_alternative<Float>(left) || std::holds_alternative<Float>(right)) {
    // The order matters: both attempts keep the full range of the double, whereas `as_number` may
    // round it to the digits of a decimal.
    if (auto result = TRY(apply_to_doubles(op, left, right))) return *std::move(result);
    if (auto result = TRY(scale_by_float(op, left, right))) return *std::move(result);
    return apply_by_kinds(op, as_number(left), as_number(right), config);
  }
  const auto* a = std::get_if<Quantity>(&left);
  const auto* b = std::get_if<Quantity>(&right);
  if (a != nullptr && b != nullptr &&
      (op == Add || op == Subtract || op == Divide || is_comparison(op))) {
    // Ounces added to, divided by or compared with a volume are a volume too.
    const UnitPair units = prefer_fluid_ounces(a->unit, b->unit, config.locale.measurement_system);
    // Only the units can change here; the numbers are passed on as they are.
    return apply_by_kinds(op, Quantity{a->value, units.first}, Quantity{b->value, units.second},
                          config);
  }
  // The work days are adapted to the other operand before the product is formed. If both operands
  // are work days, the left ones are adapted.
  if (op == Multiply && is_work_days(a)) {
    return multiply_values(TRY(work_days_at_rate(*a, right, config)), right);
  }
  if (op == Multiply && is_work_days(b)) {
    return multiply_values(left, TRY(work_days_at_rate(*b, left, config)));
  }
  return apply_by_kinds(op, left, right, config);
}

}  // namespace calculator
