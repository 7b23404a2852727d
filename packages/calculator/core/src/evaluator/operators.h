// The operators one by one, and what they share. `apply_binary_operator` chooses among them.
#pragma once

#include <compare>

#include "evaluator/evaluator.h"

namespace calculator {

CalcResult add_values(const CalcValue& left, const CalcValue& right,
                      const CalculatorConfig& config);
CalcResult subtract_values(const CalcValue& left, const CalcValue& right,
                           const CalculatorConfig& config);
CalcResult multiply_values(const CalcValue& left, const CalcValue& right);
CalcResult divide_values(const CalcValue& left, const CalcValue& right,
                         const CalculatorConfig& config);
CalcResult power_values(const CalcValue& base, const CalcValue& exponent);
CalcResult modulo_values(CalcValue left, const CalcValue& right, const CalculatorConfig& config);
CalcResult apply_bitwise_operator(BinaryOperator op, const CalcValue& left, const CalcValue& right);
CalcResult apply_logical_operator(BinaryOperator op, const CalcValue& left, const CalcValue& right);
CalcResult compare_values(BinaryOperator op, const CalcValue& left, const CalcValue& right,
                          const CalculatorConfig& config);
/// What a comparison operator says of two operands in this order; only "!=" holds for unordered
/// ones.
bool comparison_holds(BinaryOperator op, std::partial_ordering order);

/// l + r or l − r, as the operator asks.
struct Sum {
  bool subtract = false;
  const CalculatorConfig& config;

  Result<Decimal> operator()(const Decimal& l, const Decimal& r) const {
    return subtract ? checked_subtract(l, r) : checked_add(l, r);
  }
};
/// The date moved by the other operand, or the time between two dates.
CalcResult add_to_date(const DateValue& date, const CalcValue& right, const Sum& sum);
/// A time of day beside hours, a duration or another time, with which it is one of today's. Not
/// mine where it stays a mere span of time.
Reading<CalcValue> add_to_time_of_day(const Timespan& time, const CalcValue& right, const Sum& sum);

/// Work days as a factor of a rate: at $20 an hour they have only the hours that are worked.
CalcResult work_days_at_rate(const Quantity& days, const CalcValue& rate,
                             const CalculatorConfig& config);

struct Magnitudes {
  Decimal left;
  Decimal right;
};
Result<Magnitudes> operands_as_numbers(const CalcValue& left, const CalcValue& right);
/// `value` in the unit of `target`, where the two are of kinds that can have one: quantities, spans
/// of time, amounts of money, and rates of them.
Reading<Decimal> measure_in_unit_of(const CalcValue& target, const CalcValue& value,
                                    const CalculatorConfig& config);
/// Both sizes in the left operand's unit, or as they stand where there is no common one.
Result<Magnitudes> operands_in_one_unit(const CalcValue& left, const CalcValue& right,
                                        const CalculatorConfig& config);
/// In the unit `to`, where "em" and "rem" are as large as the settings say.
Result<Decimal> convert_quantity(const Quantity& quantity, UnitRow to,
                                 const CalculatorConfig& config);

/// A value like `model` around another magnitude.
CalcResult like(const CalcValue& model, const Result<Decimal>& magnitude);
/// The same for a product and a quotient. Where that is so small that a decimal loses digits, a
/// number becomes a `Float`; anything else is out of range when all are lost.
CalcResult like_product(const CalcValue& model, const Decimal& a, const Decimal& b);
CalcResult like_quotient(const CalcValue& model, const Decimal& dividend, const Decimal& divisor);
CalcResult timespan_of(const Result<Decimal>& seconds, bool clock = false);

}  // namespace calculator
