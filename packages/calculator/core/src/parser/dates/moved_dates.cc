// Dates that lie a duration away from another: "today + 1 month 2 days", "in 3 weeks".
#include "calendar/date_arithmetic.h"
#include "parser/parser.h"
#include "units/convert_value.h"

namespace calculator {

// The noted calendar span is used only if its total equals this duration, so a note left by
// another value is passed over. With no years, months or days in it the result is null too. The
// pointer leads into the context's notes and must not outlive that note.
const CalendarSpan* calendar_parts(const ParserContext& context, const CalcValue& duration) {
  const Timespan* span = plain_timespan(duration);
  const std::optional<CalendarSpan>& noted = context.notes().calendar_span;
  if (span == nullptr || !noted || noted->total_seconds != span->seconds) return nullptr;
  return noted->years != 0 || noted->months != 0 || noted->days != 0 ? &*noted : nullptr;
}

CalcResult apply_date_arithmetic(ParserContext& context, const DateValue& date,
                                 const CalcValue& duration, bool subtract) {
  if (const CalendarSpan* parts = calendar_parts(context, duration)) {
    return add_calendar_span_to_date(date, *parts, subtract, context.clock());
  }
  return add_quantity_to_date(date, duration, subtract, context.clock());
}

DateValue this_moment(const ParserContext& context) {
  // One reading of the clock fills all the fields, so date and time agree even around midnight.
  const ZonedTime now = context.clock().now_in_system_zone();
  return {.instant_ms = now.unix_millis(),
          .time_of_day = now.time_of_day(),
          .date = now.date(),
          .calendar = context.config().locale.calendar};
}

Reading<CalcValue> parse_in_duration_date(ParserContext& context) {
  if (!context.peek_word_is(0, "in") || !context.peek_as<token::Number>(1)) return not_mine;
  Attempt attempt(context);
  ++context.position;
  const CalcResult duration = parse_primary(context);
  // The error is dropped, so that other readings of "in" get their turn.
  if (!duration) return not_mine;
  if (plain_timespan(*duration) != nullptr) {
    // Kept before the arithmetic: from here on a failure is the answer to these words.
    attempt.keep();
    return apply_date_arithmetic(context, this_moment(context), *duration, false);
  }
  const auto* quantity = std::get_if<Quantity>(&*duration);
  if (quantity == nullptr) return not_mine;
  // Has to come before the type check, which a length would fail.
  const Quantity time = metres_as_minutes(*quantity);
  if (unit_at(time.unit.row).type != UnitType::Duration) return not_mine;
  attempt.keep();
  return Date{
      TRY(date_after_duration(time.value, time.unit.row, context.clock().now_in_system_zone(),
                              context.config().locale.calendar, context.clock()))};
}

}  // namespace calculator
