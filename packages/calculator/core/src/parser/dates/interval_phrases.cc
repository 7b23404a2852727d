// How many days, weeks or work days: "workdays in March", "days until Christmas".
#include <algorithm>

#include "calendar/calendar_system.h"
#include "calendar/work_days.h"
#include "parser/dates/counting_unit.h"
#include "parser/dates/intervals.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct Question {
  UnitRow unit;
  std::string_view keyword;  // the one after the unit, in lower case; the position is behind it

  bool counts_days_or_hours() const { return unit == "days"_unit || unit == "hours"_unit; }
};

Quantity none_of(UnitRow unit) { return {0, {unit}}; }

/// The day up to which this unit is counted, or on from which: hours pass the whole last one of
/// "end of june".
Result<CivilDate> limit_of(const DateValue& date, UnitRow unit, bool inclusive = false) {
  if (inclusive) return civil_date_add_days(date.date, 1);
  return unit == "hours"_unit ? TRY(with_whole_last_day(date)).date : date.date;
}

/// "years from 1990".
Reading<CalcValue> since_year(ParserContext& context, const Question& question) {
  const auto* number = context.peek_as<token::Number>();
  if (question.unit != "years"_unit || number == nullptr || !context.is_last() ||
      !number->value.is_integer()) {
    return not_mine;
  }
  ++context.position;
  const auto year = number->value.to_int64();
  if (!year || *year != static_cast<std::int16_t>(*year)) return error_out_of_range();
  const CalendarId calendar =
      calendar_of_year(context.config().locale.calendar, static_cast<int>(*year), context.clock());
  const CivilDate start =
      TRY(calendar_date_in(calendar, static_cast<int>(*year), 1, context.clock()));
  return TRY(duration_in_calendar_units(start, context.clock().today(), question.unit, calendar));
}

/// "hours between 9am and 5pm".
Reading<CalcValue> between_times(ParserContext& context, const Question& question) {
  if (question.unit != "hours"_unit) return not_mine;
  const std::optional<CalcValue> range = parse_time_range(context, question.unit);
  const auto* span = range ? std::get_if<Timespan>(&*range) : nullptr;
  if (span == nullptr) return not_mine;
  return Quantity{TRY(checked_divide(span->seconds, 3600)), {question.unit}};
}

/// "days between 1 may and 3 june", "workdays from monday through friday". With times of day the
/// interval is measured to the second.
Reading<CalcValue> between_dates(ParserContext& context, const Question& question) {
  const Reading<DateValue> first = only_date(parse_date_operand(context));
  // "In" may also name a period: "march" alone is no date.
  if (!first && question.keyword != "in") return std::unexpected(first.error());
  if (!first || !*first) return not_mine;
  const bool inclusive = context.peek_word_is(0, "through");
  if (!context.eat(Symbol::Minus) &&
      !context.eat_any_word({"to", "and", "through", "until", "till"})) {
    return not_mine;
  }
  const DateValue second =
      TRY(expect_date(parse_range_end(context, **first, parse_date_operand), "between"));
  const auto [start, end] = TRY(order_date_range(**first, second));
  note_interval(context, start, end, question.unit);

  const bool to_the_second = question.counts_days_or_hours() || question.unit == "weeks"_unit;
  if (to_the_second && !inclusive && (start.has_time() || end.has_time())) {
    return TRY(convert_to_unit(TRY(date_difference(context, start, end, false)), {question.unit},
                               context.config().conversion_settings()));
  }
  const CivilDate from = TRY(limit_of(start, question.unit));
  const CivilDate to = TRY(limit_of(end, question.unit, inclusive));
  return TRY(
      duration_in_calendar_units(from, to, question.unit, common_calendar(context, start, end)));
}

/// "days from 1 may".
Reading<CalcValue> since_date(ParserContext& context, const Question& question) {
  const std::optional<DateValue> start = TRY(only_date(parse_date_operand(context)));
  if (!start || !context.at_end()) return not_mine;
  const CivilDate from = TRY(limit_of(*start, question.unit));
  return TRY(
      duration_in_calendar_units(from, context.clock().today(), question.unit, start->calendar));
}

/// "workdays in march", "days in 2024".
Reading<CalcValue> in_period(ParserContext& context, const Question& question) {
  const std::optional<DatePeriod> period = TRY(parse_counted_period(context));
  if (!period) return not_mine;
  return TRY(calendar_duration_between(period->first, period->last, question.unit,
                                       context.config().locale.calendar));
}

/// The part of a range of dates that still lies ahead.
CalcResult left_of_range(const ParserContext& context, UnitRow unit, const DateValue& first,
                         const DateRangeEnd& range) {
  const auto [start, end] = TRY(order_date_range(first, range.end));
  const CivilDate limit = TRY(limit_of(end, unit, range.inclusive));
  const CivilDate from = std::max(TRY(limit_of(start, unit)), context.clock().today());
  if (from >= limit) return none_of(unit);
  return TRY(duration_in_calendar_units(from, limit, unit, common_calendar(context, start, end)));
}

/// From now to the end of a period that is not over. Work days are those after today; from a
/// weekend on they are all still ahead.
Result<Quantity> left_of_period(const ParserContext& context, CivilDate last, UnitRow unit,
                                CalendarId calendar) {
  const CivilDate today = context.clock().today();
  if (unit == "hours"_unit) return remaining_until_end_of(last, unit, context.clock());
  if (unit == "weekdays"_unit) {
    return Quantity{workdays_count(today, last, !is_work_day(today)), {unit}};
  }
  return duration_in_calendar_units(today, last, unit, calendar);
}

/// "days left in march", "hours remaining in today".
Reading<CalcValue> left_in(ParserContext& context, const Question& question) {
  if (!context.eat_word("in")) return not_mine;
  const UnitRow unit = question.unit;
  const CivilDate today = context.clock().today();
  if (const auto period = TRY(parse_trailing_period(context))) {
    const auto [first, last] = *period;
    const CalendarId calendar = context.config().locale.calendar;
    if (last < today) return none_of(unit);
    if (today < first) return TRY(calendar_duration_between(first, last, unit, calendar));
    return TRY(left_of_period(context, last, unit, calendar));
  }
  const DateValue end = TRY(expect_date(evaluate_date_expression(context), "remaining"));
  if (const auto range = parse_date_range_to(context, end)) {
    return TRY(left_of_range(context, unit, end, *range));
  }
  if (end.date == today && !end.has_time() && question.counts_days_or_hours()) {
    return TRY(remaining_until_end_of(today, unit, context.clock()));
  }
  return TRY(duration_in_calendar_units(today, end.date, unit, end.calendar));
}

/// "weeks until christmas", "months since march".
Reading<CalcValue> to_target(ParserContext& context, const Question& question) {
  const bool since = question.keyword == "since";
  const std::optional<DateValue> target =
      TRY(parse_count_target(context, since ? CountDirection::Since : CountDirection::Until));
  if (!target) {
    // "Hours to minutes" is a conversion.
    if (question.keyword == "to" && unit_follows(context, 1)) return not_mine;
    return error_unrecognized("date interval");
  }
  const ZonedTime now = context.clock().now_in_system_zone();
  if (question.keyword == "until") {
    note_countdown_target(context, {question.unit}, *target, now.time_of_day());
  }
  if (since) {
    return TRY(
        duration_in_calendar_units(target->date, now.date(), question.unit, target->calendar));
  }
  if (target->ends_period) {
    return TRY(left_of_period(context, target->date, question.unit, target->calendar));
  }
  return TRY(duration_in_calendar_units(now.date(), target->date, question.unit, target->calendar));
}

/// What a question can ask, by the word after its unit; the first form that fits answers.
struct Form {
  std::string_view keyword;
  Reading<CalcValue> (*count)(ParserContext&, const Question&);
};
constexpr Form kForms[] = {
    // clang-format off
    {"in",        between_dates},
    {"in",        in_period},
    {"between",   between_times},
    {"between",   between_dates},
    {"from",      since_year},
    {"from",      between_times},
    {"from",      between_dates},
    {"from",      since_date},
    {"left",      left_in},
    {"remaining", left_in},
    {"until",     to_target},
    {"till",      to_target},
    {"since",     to_target},
    {"before",    to_target},
    {"to",        to_target},
    // clang-format on
};

}  // namespace

Reading<CalcValue> parse_interval_phrase(ParserContext& context, LookAhead words) {
  const std::optional<CountingUnit> unit = counting_unit(words);
  if (!unit) return not_mine;
  const auto unit_words = static_cast<std::uint32_t>(unit->words);
  const std::string_view keyword = context.token_source_text(unit_words);
  for (const Form& form : kForms) {
    if (form.keyword != keyword) continue;
    Attempt attempt(context);
    context.position += unit_words + 1;
    auto answer = TRY(form.count(context, {unit->unit, keyword}));
    if (!answer) continue;
    ++context.operation_count;
    return attempt.keep(std::move(answer));
  }
  return not_mine;
}

}  // namespace calculator
