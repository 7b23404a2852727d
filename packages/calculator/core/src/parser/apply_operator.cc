// What an infix operator does to its operands, beyond what the evaluator knows: dates, durations
// with a unit of their own, and chains of comparisons.
#include <algorithm>

#include "parser/dates/intervals.h"

namespace calculator {

// A date is taken as it is. A duration counts only if it is marked as a clock time and has no
// months; its seconds then become that time of today.
std::optional<DateValue> date_or_clock_time(const ParserContext& context, const CalcValue& value) {
  if (const auto* date = std::get_if<Date>(&value)) return date->date;
  const auto* span = std::get_if<Timespan>(&value);
  if (span == nullptr || span->months != 0 || !span->clock) return std::nullopt;
  return clock_time_today(span->seconds, context.clock());
}

// Calendar parts on the right are added to a date or clock time on the left by the calendar.
// Everything else goes to the evaluator.
CalcResult apply_arithmetic_operator(ParserContext& context, BinaryOperator op,
                                     const CalcValue& left, const CalcValue& right) {
  const bool additive = op == BinaryOperator::Add || op == BinaryOperator::Subtract;
  if (additive && calendar_parts(context, right) != nullptr) {
    if (const auto date = date_or_clock_time(context, left)) {
      return apply_date_arithmetic(context, *date, right, op == BinaryOperator::Subtract);
    }
  }
  return apply_binary_operator(op, left, right, context.config());
}

CalcResult apply_shared_operator(ParserContext& context, BinaryOperator op, const CalcValue& left,
                                 const CalcValue& right, std::optional<CalcValue>& last_compared) {
  // Stands before every return, so that even an operation on plain numbers drops the interval
  // noted earlier.
  context.forget_date_interval();
  // Only dates and durations leave notes, and have rules beyond the evaluator's.
  if (std::holds_alternative<Number>(left) && std::holds_alternative<Number>(right) &&
      op < BinaryOperator::Less) {
    // The test relies on the order of BinaryOperator: arithmetic comes before Less, then the
    // comparisons that can chain, up to NotEqual.
    return apply_binary_operator(op, left, right, context.config());
  }
  // An empty value means that the duration rules do not apply, and the steps below go on.
  if (auto value = TRY(apply_in_duration_unit(context, op, left, right))) return *std::move(value);
  if (op == BinaryOperator::Add || op == BinaryOperator::Subtract) {
    note_additive_operands(context, left, right, op == BinaryOperator::Subtract);
  }
  // In a subtraction the left date is the end and the right one the start.
  const auto* end = std::get_if<Date>(&left);
  const auto* start = std::get_if<Date>(&right);
  if (op == BinaryOperator::Subtract && end != nullptr && start != nullptr) {
    // The times of one day are parts of a work day.
    if (const auto [from, to] = std::minmax(start->date.date, end->date.date); from != to) {
      // Gets the earlier date first, whichever way round the operands stand. Without a count the
      // calendar difference is noted instead.
      if (auto count = TRY(count_workdays(context, from, to, false))) return *std::move(count);
    }
    record_calendar_difference(context, end->date, start->date);
  }
  if (op < BinaryOperator::Less) {
    return apply_arithmetic_operator(context, op, left, right);
  }
  // Taken out and cleared at once, so an error or another operator below leaves no stale operand
  // for the next comparison.
  const std::optional<CalcValue> middle = std::exchange(last_compared, std::nullopt);
  if (op > BinaryOperator::NotEqual) {
    return apply_binary_operator(op, left, right, context.config());
  }
  const auto* so_far = std::get_if<Boolean>(&left);
  // "3 < 2 < 5" arrives here as false < 5 with 2 as the middle, so 2 < 5 is compared.
  const bool chained = so_far != nullptr && middle;
  CalcValue result =
      TRY(apply_binary_operator(op, chained ? *middle : left, right, context.config()));
  if (auto* answer = std::get_if<Boolean>(&result); chained && answer != nullptr) {
    // The new answer is true, but false from "3 < 2" keeps the whole chain false.
    answer->value = answer->value && so_far->value;
  }
  // The right operand is the middle of the next link. It is set only after the comparison has
  // succeeded.
  last_compared = right;
  return result;
}

}  // namespace calculator
