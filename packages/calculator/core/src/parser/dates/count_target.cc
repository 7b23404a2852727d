// The date to which "until" and "since" count.
#include "calendar/calendar_system.h"
#include "parser/dates/date_parts.h"
#include "parser/dates/intervals.h"

namespace calculator {
namespace {

// The same words mean different years: seen from June, "until christmas" looks to this December
// and "since christmas" to the last one.
Result<DateValue> nearest_year(const ParserContext& context, const DateValue& date,
                               CountDirection direction) {
  const CivilDate reference = reference_day(context);
  return direction == CountDirection::Until ? roll_inferred_year_forward(date, reference)
                                            : roll_inferred_year_back(date, reference);
}

Result<CivilDate> last_day(CivilDate first, CalendarId calendar, int years, int months) {
  // One day before the next period starts, which spares any table of month lengths: 1 February
  // plus a month is 1 March, less a day is 28 or 29 February. It holds for years and other
  // calendars too.
  return civil_date_add_days(TRY(add_calendar_years_months(first, calendar, years, months)), -1);
}

/// The last day of the latest such month that is over; `month` is its first day in some year.
Result<DateValue> end_of_past_month(DateValue month, CivilDate today) {
  CivilDate latest_start = today;
  while (true) {
    month = TRY(roll_inferred_year_back(month, latest_start));
    const CivilDate end = TRY(last_day(month.date, month.calendar, 0, 1));
    // A month whose last day is today already counts as over.
    if (end <= today) {
      month.date = end;
      return month;
    }
    latest_start = TRY(civil_date_add_days(month.date, -1));
  }
}

/// "march" without a day or year.
Reading<DateValue> parse_month_alone(ParserContext& context, CountDirection direction) {
  Attempt attempt(context);
  const std::optional<MonthName> name = parse_month_words(context);
  // A number behind the name makes it a day or a year, as in "march 5"; the attempt then gives the
  // name back for parse_date_toward to read in full.
  if (!name || context.peek_as<token::Number>() != nullptr) return not_mine;
  attempt.keep();
  const CivilDate reference = reference_day(context);
  const CivilDate next =
      TRY(next_month_name_date(context.config().locale, reference, name->text, 1));
  const DateValue month{.date = next, .inferred_year = false, .calendar = name->calendar};
  // Counting towards a month stops at its first day, counting from one starts at its last.
  if (direction == CountDirection::Until) return month;
  return TRY(end_of_past_month(month, reference));
}

/// "2030".
Reading<DateValue> parse_year_alone(ParserContext& context, CountDirection direction) {
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr || !number->value.is_integer()) return not_mine;
  // Only four digits pass as a year, from 1000 to 9999, so "until 12" is left to other readings.
  // The bounds also keep the conversion to int below within range.
  if (number->value < 1000 || number->value > 9999) return not_mine;
  // The number must end the line or be followed by a word. In "2030-01-01" a sign follows, so the
  // year is only part of a date.
  if (!context.is_last() && context.peek_as<token::Word>(1) == nullptr) return not_mine;
  ++context.position;
  const int year = static_cast<int>(*number->value.to_int64());
  const CalendarId calendar =
      calendar_of_year(context.config().locale.calendar, year, context.clock());
  CivilDate date = TRY(calendar_date_in(calendar, year, 1, context.clock()));
  // "until 2030" counts to the first day of that year, "since 2030" from its last.
  if (direction == CountDirection::Since) date = TRY(last_day(date, calendar, 1, 0));
  return DateValue{.date = date, .calendar = calendar};
}

}  // namespace

Reading<DateValue> parse_date_toward(ParserContext& context, CountDirection direction) {
  bool& preference =
      direction == CountDirection::Until ? context.prefer_future : context.prefer_past;
  Attempt attempt(context);
  // Only the preference for this direction is switched on, and it is put back before TRY can
  // return with an error.
  const bool before = std::exchange(preference, true);
  Reading<CalcValue> reading = evaluate_date_expression(context);
  preference = before;
  const std::optional<CalcValue> value = TRY(std::move(reading));
  if (!value) return not_mine;
  const auto* date = std::get_if<Date>(&*value);
  const auto* span = std::get_if<Datespan>(&*value);
  if (date == nullptr && span == nullptr) return not_mine;
  attempt.keep();
  // A span of days counts from its start, whichever the direction.
  return TRY(nearest_year(context, date ? date->date : span->start, direction));
}

Reading<DateValue> parse_count_target(ParserContext& context, CountDirection direction) {
  // Months and years alone go first, because the general date reader has no notion of the
  // direction's first or last day. An error in either ends the search; `not_mine` goes on to the
  // next.
  if (auto month = TRY(parse_month_alone(context, direction))) return month;
  if (auto year = TRY(parse_year_alone(context, direction))) return year;
  return parse_date_toward(context, direction);
}

}  // namespace calculator
