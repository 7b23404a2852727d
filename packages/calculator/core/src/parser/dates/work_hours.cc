// "work hours in March": in a period or between dates.
#include "calendar/work_days.h"
#include "parser/dates/intervals.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Answers what follows "work hours" by counting working days and multiplying them by the
// configured hours per day. tell_work_hours picks the form by its first word, which it consumes,
// so each form starts behind it. Periods and date ranges give a result in hours, while a duration
// is converted and given in workhours.
constexpr std::string_view kPhrase = "work hours";

CalcResult hours_of_days(const ParserContext& context, std::int64_t days) {
  return Quantity{TRY(checked_multiply(days, context.config().work_hours_per_day)), {"hours"_unit}};
}

/// Working days have the hours that the host has set, other durations those of the clock.
Result<Decimal> hours_of(const CalcValue& value, const Decimal& hours_per_day) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity != nullptr && quantity->unit.row == "workhours"_unit) return quantity->value;
  if (quantity != nullptr && quantity->unit.row == "weekdays"_unit) {
    // At 8 hours a day, 3 weekdays are 24 work hours.
    return checked_multiply(quantity->value, hours_per_day);
  }
  // The value is taken in seconds, so 90 minutes are 5400 / 3600 = 1.5 hours.
  const std::optional<Decimal> seconds = TRY(value_to_decimal(value));
  if (!seconds) return error_unrecognized(kPhrase);
  return checked_divide(*seconds, 3600);
}

/// "in March", "in 3 weekdays".
CalcResult in_period_or_duration(ParserContext& context) {
  // The period goes first; what it does not recognize is read as an expression.
  if (const auto period = TRY(parse_counted_period(context))) {
    return hours_of_days(context, weekdays_in_range(period->first, period->last));
  }
  const CalcValue duration = TRY(parse_expression_bp(context, kPhraseOperand));
  return Quantity{TRY(hours_of(duration, context.config().work_hours_per_day)), {"workhours"_unit}};
}

/// "left in March".
CalcResult left_in_period(ParserContext& context) {
  // The word is optional. Its result is ignored, so "left March" is read in the same way.
  context.eat_word("in");
  std::optional<DatePeriod> period = TRY(parse_period_of_year(context));
  if (!period) period = TRY(parse_named_period(context));
  if (!period) return error_unrecognized(kPhrase);
  return hours_of_days(context,
                       weekdays_left(context.clock().today(), period->first, period->last));
}

/// "between monday and friday": without the last day.
CalcResult between_dates(ParserContext& context) {
  const DateValue first = TRY(expect_date(evaluate_date_expression(context), kPhrase));
  if (!context.eat_any_word({"and", "to"})) return error_unrecognized(kPhrase);
  // The first date is handed on because the end of a range may be read in relation to it.
  const DateValue second =
      TRY(expect_date(parse_range_end(context, first, evaluate_date_expression), kPhrase));
  // The count and the note both use the ordered dates, not the order of writing.
  const auto [start, end] = TRY(order_date_range(first, second));
  note_interval(context, start, end, "workhours"_unit);
  return hours_of_days(context, workdays_count(start.date, end.date));
}

}  // namespace

CalcResult tell_work_hours(ParserContext& context) {
  if (context.eat_word("in")) return in_period_or_duration(context);
  if (context.eat_word("left")) return left_in_period(context);
  if (context.eat_any_word({"from", "between"})) return between_dates(context);
  return error_unrecognized(kPhrase);
}

}  // namespace calculator
