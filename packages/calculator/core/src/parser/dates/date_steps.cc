// Dates and durations in the operator loop: what is noted about a sum, and the operands that only
// dates take.
#include <algorithm>

#include "parser/dates/intervals.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct SoughtUnit {
  UnitRow unit;
  std::string_view name;  // for the host
};
constexpr SoughtUnit kSoughtUnits[] = {
    {"years"_unit, "year"},     {"months"_unit, "month"},     {"weeks"_unit, "weekOfYear"},
    {"days"_unit, "day"},       {"hours"_unit, "hour"},       {"minutes"_unit, "minute"},
    {"seconds"_unit, "second"}, {"weekdays"_unit, "weekday"},
};

/// The remembered duration in its unit. Only next to a plain number: half of 14 days is 7 days.
std::optional<CalcValue> in_remembered_unit(const RememberedDuration& remembered,
                                            const CalcValue& value, const CalcValue& other) {
  const auto* span = std::get_if<Timespan>(&value);
  // Seconds and months must both equal the remembered ones; any other span has no known unit and
  // is calculated as usual.
  if (span == nullptr || !std::holds_alternative<Number>(other) ||
      span->seconds != remembered.seconds || span->months != remembered.months) {
    return std::nullopt;
  }
  // A span of 1,209,600 seconds remembered in days gives 1,209,600 / 86,400 = 14 days. If the
  // division fails, the caller goes on with the value unchanged.
  const auto amount = checked_divide(span->seconds, unit_at(remembered.unit.row).base_value);
  if (!amount) return std::nullopt;
  return Quantity{*amount, remembered.unit};
}

void note_date_seeking(ParserContext& context, const DateValue& start, const Quantity& duration,
                       bool subtract) {
  const auto* unit = std::ranges::find(kSoughtUnits, duration.unit.row, &SoughtUnit::unit);
  // A unit without a name for the host still leaves a note, only a plain one.
  if (unit == std::end(kSoughtUnits)) return context.note_expression(note::Plain{});
  if (const auto start_ms = date_value_in_system_zone(start, context.clock())) {
    context.note_expression(note::DateSeeking{unit->name, *start_ms, duration.value, subtract});
  }
}

}  // namespace

Reading<CalcValue> apply_in_duration_unit(ParserContext& context, BinaryOperator op,
                                          const CalcValue& left, const CalcValue& right) {
  const std::optional<RememberedDuration>& remembered = context.notes().remembered_duration;
  // Relies on the order of `BinaryOperator`: whatever is declared after `Divide` is not handled
  // here.
  if (!remembered || op > BinaryOperator::Divide) return not_mine;
  const auto turned_left = in_remembered_unit(*remembered, left, right);
  // A number divided by a duration is no duration, so for a division only the left side is turned.
  const auto turned_right =
      op == BinaryOperator::Divide ? std::nullopt : in_remembered_unit(*remembered, right, left);
  if (!turned_left && !turned_right) return not_mine;
  const CalcValue value = TRY(apply_binary_operator(
      op, turned_left.value_or(left), turned_right.value_or(right), context.config()));
  // A result that has no plain number is returned as it is, and the remembered duration stays
  // untouched.
  const std::optional<Decimal> seconds = TRY(value_to_decimal(value));
  if (!seconds) return value;
  RememberedDuration& duration = *context.edit_notes().remembered_duration;
  // The new length is stored so that a chain goes on matching: 14 days / 2 leaves 604,800 seconds,
  // and a following "* 3" finds its left side equal to that. The months no longer apply after the
  // calculation in one unit.
  duration.seconds = *seconds;
  duration.months = 0;
  return Timespan{*seconds};
}

void note_additive_operands(ParserContext& context, const CalcValue& left, const CalcValue& right,
                            bool subtract) {
  const std::optional<DateValue> date = date_or_clock_time(context, left);
  if (!date) return;
  if (const auto* other = std::get_if<Date>(&right)) {
    // Two dates form an interval only when subtracted. The right one is passed as the start,
    // because "June 10 - June 1" runs from June 1 to June 10.
    if (!subtract) return;
    // Dropped first, so that a note from an earlier step can't outlast this one.
    context.forget_expression_note();
    note_interval(context, other->date, *date, std::nullopt);
  } else if (const auto* quantity = std::get_if<Quantity>(&right)) {
    note_date_seeking(context, *date, metres_as_minutes(*quantity), subtract);
  } else if (std::holds_alternative<Number>(right) || std::holds_alternative<Timespan>(right)) {
    context.note_expression(note::Plain{});
  }
}

std::optional<CalcValue> parse_at_suffix(ParserContext& context, const CalcValue& left) {
  const auto* date = std::get_if<Date>(&left);
  if (date == nullptr) return std::nullopt;
  Attempt attempt(context);
  // The caller must have recognized the "at" already, as it is passed here without a look. Without
  // a time after it, the attempt gives it back.
  ++context.position;
  const std::optional<std::int64_t> seconds = parse_time_of_day(context);
  if (!seconds) return std::nullopt;
  attempt.keep();
  ++context.operation_count;
  return Date{time_of_day_on_date(context.time_with_seconds, *seconds, date->date)};
}

Reading<CalcValue> parse_date_word_operand(ParserContext& context) {
  const std::optional<std::int64_t> seconds = parse_time_of_day(context);
  if (!seconds) return parse_date_operand(context);
  // Saved before the day is read, since the date readers probe for times with `parse_time_of_day`
  // themselves and could change the flag.
  const bool with_seconds = context.time_with_seconds;
  Attempt attempt(context);  // goes back to the end of the time when no day follows
  const Reading<DateValue> day = only_date(evaluate_date_expression(context));
  // An error while reading the day counts the same as no day: the position goes back and the time
  // is placed on today.
  const bool day_follows = day && *day;
  if (day_follows) attempt.keep();
  const DateValue base = day_follows ? **day : TRY(today_at_time_of_day(context, *seconds));
  DateValue result = time_of_day_on_date(with_seconds, *seconds, base);
  // Set once more for the case without a day, where the base did not come through
  // `evaluate_date_expression`.
  set_shown_calendar(context, result);
  return Date{result};
}

}  // namespace calculator
