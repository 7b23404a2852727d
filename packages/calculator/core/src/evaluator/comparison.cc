/*
 * Answers comparisons by bringing both sides to a pair of plain magnitudes and ordering those.
 * compare_values refuses percentages, then compared_sizes tries instants, truth values and finally
 * a common unit, in that order. comparison_holds turns the resulting order into yes or no for the
 * operator asked.
 */
#include "evaluator/operators.h"
#include "evaluator/rules.h"

namespace calculator {
namespace {

using enum BinaryOperator;

/// Unix milliseconds of a date or of a time of day, which is today's.
Reading<Decimal> instant_of(const CalcValue& value, const Clock& clock) {
  std::optional<DateValue> date;
  if (const auto* given = std::get_if<Date>(&value)) date = given->date;
  if (const auto* span = std::get_if<Timespan>(&value); span != nullptr && span->clock) {
    date = clock_time_today(span->seconds, clock);
  }
  // Anything else, a span that is not a time of day included, is left to the next reading.
  if (!date) return not_mine;
  return Decimal(TRY(date_value_in_system_zone(*date, clock)));
}

Reading<Magnitudes> instants_of(const CalcValue& left, const CalcValue& right, const Clock& clock) {
  // One side must be a real date. Two times of day are not placed on today's date here and go on
  // to the comparison by unit.
  if (!std::holds_alternative<Date>(left) && !std::holds_alternative<Date>(right)) return not_mine;
  const auto l = TRY(instant_of(left, clock)), r = TRY(instant_of(right, clock));
  // A date beside a value without an instant is no error yet; the later readings still get their
  // turn.
  if (!l || !r) return not_mine;
  return Magnitudes{*l, *r};
}

/// Truth is 1 beside a number, and beside truth where only equality is asked.
std::optional<Magnitudes> truths_of(const CalcValue& left, const CalcValue& right, bool equality) {
  const auto* l = std::get_if<Boolean>(&left);
  const auto* r = std::get_if<Boolean>(&right);
  // Two truth values under an operator such as Less match nothing here and go on to the comparison
  // by unit.
  if (l && r && equality) return Magnitudes{int{l->value}, int{r->value}};
  if (const auto* n = std::get_if<Number>(&right); l && n)
    return Magnitudes{int{l->value}, n->value};
  if (const auto* n = std::get_if<Number>(&left); n && r)
    return Magnitudes{n->value, int{r->value}};
  return std::nullopt;
}

Result<Magnitudes> compared_sizes(const CalcValue& left, const CalcValue& right, bool equality,
                                  const CalculatorConfig& config) {
  if (const auto instants = TRY(instants_of(left, right, *config.clock))) return *instants;
  if (const auto truths = truths_of(left, right, equality)) return *truths;
  return operands_in_one_unit(left, right, config);
}

}  // namespace

bool comparison_holds(BinaryOperator op, std::partial_ordering order) {
  switch (op) {
    case Less:
      return order < 0;
    case Greater:
      return order > 0;
    case LessOrEqual:
      return order <= 0;
    case GreaterOrEqual:
      return order >= 0;
    case Equal:
      return order == 0;
    default:
      // NotEqual lands here, as would any operator not listed above. An unordered pair also counts
      // as unequal, while the cases above are false for it.
      return order != 0;
  }
}

CalcResult compare_values(BinaryOperator op, const CalcValue& left, const CalcValue& right,
                          const CalculatorConfig& config) {
  // Checked before any reading of the sizes, so that a percentage on either side is refused
  // whatever stands beside it.
  if (std::holds_alternative<Percentage>(left) || std::holds_alternative<Percentage>(right)) {
    return error_unrecognized("percentage comparison");
  }
  // Equality is passed on because truths_of accepts two truth values only for it.
  const auto [l, r] = TRY(compared_sizes(left, right, op == Equal || op == NotEqual, config));
  return Boolean{comparison_holds(op, l <=> r)};
}

}  // namespace calculator
