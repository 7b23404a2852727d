// "halfway between 9am and 5pm", "midpoint between 1 may and 3 june".
#include "parser/parser.h"

namespace calculator {
namespace {

/// The shorter way round the clock: between 23:00 and 1:00 lies midnight.
Reading<CalcValue> midpoint_of_times(ParserContext& context) {
  Attempt attempt(context);
  const std::optional<std::int64_t> first = parse_time_of_day(context);
  if (!first || !context.eat_word("and")) return not_mine;
  const std::optional<std::int64_t> second = parse_time_of_day(context);
  if (!second) return not_mine;
  attempt.keep();
  // Adding a day before the remainder keeps the way forward from first to second at zero or more.
  // Over half a day it turns negative, so the middle lies on the shorter side. Exactly twelve
  // hours stay positive: 21:00 and 9:00 give 3:00, while 9:00 and 21:00 give 15:00.
  std::int64_t way = (*second - *first + kSecondsPerDay) % kSecondsPerDay;
  if (way > kSecondsPerDay / 2) way -= kSecondsPerDay;
  const std::int64_t middle = *first + way / 2;
  // The middle can fall outside the first time's day, so whole days are split off, rounding down.
  // 23:00 and 1:00 give 82800 + 3600 = 86400, which is day 1 at 0:00. 0:30 and 23:00 give 1800 -
  // 2700 = -900, which is day -1 at 23:45.
  const std::int64_t days = floor_divide(middle, kSecondsPerDay);
  DateValue result = TRY(today_at_time_of_day(context, middle - days * kSecondsPerDay));
  // With an instant it is the next such time already, on whichever day that is.
  if (!result.instant_ms) result.date = TRY(civil_date_add_days(result.date, days));
  return Date{result};
}

CalcResult midpoint_of_dates(ParserContext& context, const DateValue& first,
                             const DateValue& second) {
  // "June 5 and June 1" are four days apart, and not a year. After today comes the next June 1.
  constexpr int kMonth = 31;
  const std::int64_t back = days_between(second.date, first.date);
  const bool reversed = first.inferred_year && back > 0 && back < kMonth;
  const auto [start, end] =
      reversed ? std::pair(second, first) : TRY(order_date_range(first, second));
  // One time of day is enough to do the whole sum in milliseconds; otherwise whole days are
  // counted.
  if (start.has_time() || end.has_time()) {
    const std::int64_t start_ms = TRY(date_value_in_system_zone(start, context.clock()));
    const std::int64_t end_ms = TRY(date_value_in_system_zone(end, context.clock()));
    return Date{TRY(date_value_from_unix_millis((start_ms + end_ms) / 2, DateDisplay::DateTime,
                                                context.clock()))};
  }
  // An odd number of days rounds down to the earlier date: June 1 and June 4 are three days apart
  // and give June 2.
  const std::int64_t days = floor_divide(days_between(start.date, end.date), 2);
  DateValue middle{.date = TRY(civil_date_add_days(start.date, days)), .calendar = start.calendar};
  mark_date_differs_from_today(context, middle);
  return Date{middle};
}

RuleOutcome parse_midpoint(ParserContext& context) {
  Attempt attempt(context);
  context.position += 2;
  // Times go first. If either is missing, nothing has been kept, and the dates are read from the
  // same place after "between".
  std::optional<CalcValue> middle = TRY(midpoint_of_times(context));
  if (!middle) {
    const std::optional<DateValue> first = TRY(only_date(evaluate_date_expression(context)));
    if (!first) return Stop{};
    if (!context.eat_word("and")) return error_unrecognized("midpoint");
    const DateValue second =
        TRY(expect_date(parse_range_end(context, *first, evaluate_date_expression), "midpoint"));
    middle = TRY(midpoint_of_dates(context, *first, second));
  }
  attempt.keep();
  context.edit_notes().expression = note::Plain{};
  ++context.operation_count;
  return *std::move(middle);
}

}  // namespace

RuleOutcome rule_halfway_between(ParserContext& context, LookAhead words) {
  // The size is tested first because both words are looked up by index.
  if (words.size() < 2 || words[1] != "between") return not_mine;
  if (words[0] != "halfway" && words[0] != "midpoint") return not_mine;
  return parse_midpoint(context);
}

}  // namespace calculator
