// Ranges of dates, and what lies between their ends.
#include "parser/dates/intervals.h"

#include "calendar/work_days.h"
#include "parser/dates/counting_unit.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// The span for anyone who goes on with the value, and the unit in which it is to be shown.
Timespan remember_difference(ParserContext& context, Timespan span, UnitRow unit) {
  // The unit and the mark of a date difference go only into the notes; the span comes back
  // unchanged, so a caller can return it as its result.
  context.edit_notes().remembered_duration = RememberedDuration{
      .seconds = span.seconds, .months = span.months, .unit = {unit}, .date_difference = true};
  return span;
}

CalcResult difference_of_instants(ParserContext& context, const DateValue& start,
                                  const DateValue& end) {
  // Takes the end first, unlike interval_ends below; both are of type DateValue, so swapped
  // arguments would still compile.
  record_calendar_difference(context, end, start);
  const auto [start_ms, end_ms] = TRY(interval_ends(start, end, context.clock()));
  return remember_difference(context, {TRY(checked_divide(end_ms - start_ms, 1000))}, "hours"_unit);
}

}  // namespace

// Reads a conversion word and the words for work days behind it. Until both are found nothing is
// consumed, so on not_mine the caller can go on from the same position. The dates are passed on as
// they come; date_range_length puts them in order first.
Reading<CalcValue> count_workdays(ParserContext& context, CivilDate start, CivilDate end,
                                  bool inclusive) {
  const std::string_view word = context.token_source_text();
  if (!is_conversion_word(word)) return not_mine;
  const int words = count_workday_words(context.token_source_text(1), context.token_source_text(2));
  if (words == 0) return not_mine;
  annotate_converter_word(context, context.position, word);
  // The conversion word and the unit's words: with 2 words for the unit the position moves by 3.
  context.position += 1 + static_cast<std::uint32_t>(words);
  ++context.operation_count;
  // The caller may have noted an interval already, as date_range_length does; the plain note takes
  // its place.
  context.edit_notes().expression = note::Plain{};
  return Quantity{workdays_count(start, end, inclusive), {"weekdays"_unit}};
}

// Reads the end with the given reader, and a second time if its year was inferred, now with the
// start of the range as the reference date. Ends with a written year, and failures, come back from
// the first reading.
Reading<CalcValue> parse_range_end(ParserContext& context, const DateValue& start,
                                   Reading<CalcValue> (*read)(ParserContext&)) {
  const ParserState before = context.checkpoint();
  Reading<CalcValue> end = read(context);
  const Reading<DateValue> date = only_date(end);
  const bool holiday = date && *date && (*date)->inferred_year == true;
  if (!holiday) return end;
  // Without this the second reading would begin behind the words of the first.
  context.restore(before);
  // A failure of the second reading stays in `end` instead of returning early, so the old
  // reference date is put back in that case too.
  const auto reference = std::exchange(context.reference_date, start.date);
  end = read(context);
  context.reference_date = reference;
  return end;
}

std::optional<DateRangeEnd> parse_date_range_to(ParserContext& context, const DateValue& start) {
  Attempt attempt(context);
  // Must be asked before the word is eaten, since "to" and "through" are treated alike from then
  // on.
  const bool inclusive = context.peek_word_is(0, "through");
  if (!context.eat_any_word({"to", "through"})) return std::nullopt;
  const Reading<DateValue> end = only_date(parse_range_end(context, start, parse_date_operand));
  if (!end || !*end) return std::nullopt;
  return attempt.keep(DateRangeEnd{**end, inclusive});
}

Reading<DatePeriod> parse_trailing_period(ParserContext& context) {
  if (auto period = TRY(parse_period_of_year(context))) return period;
  Attempt attempt(context);
  auto period = TRY(parse_named_period(context));
  // Only a period by name has to end the line. If more words follow, left_in reads them all again
  // as a date expression.
  if (!period || !context.at_end()) return not_mine;
  return attempt.keep(std::move(period));
}

Reading<DatePeriod> parse_counted_period(ParserContext& context) {
  // "Month" alone is a unit: "days in month".
  for (const std::string_view determiner : {"this", "next", "last", "previous"}) {
    // parse_period_of_year takes a bare "month" for the current one, so it is asked only behind a
    // determiner, and its answer is final.
    if (context.peek_word_is(0, determiner)) return parse_period_of_year(context);
  }
  Attempt attempt(context);
  auto period = TRY(parse_named_period(context));
  // Looked up once the period has been read: 1500 passes as a year, and the unit behind it shows
  // that it was an amount.
  const bool unit_after =
      !is_conversion_word(context.token_source_text()) && unit_follows(context, 1);
  if (!period || unit_after) return not_mine;
  return attempt.keep(std::move(period));
}

// Whole days unless a time of day is given. From 1 March to 1 May is 61 days or exactly 2 months,
// and the span carries both; to 3 May it is 63 days, and "2 months 2 days" goes into the notes.
// With add_day, 1 to 10 March makes 10 days, and times of day are ignored.
CalcResult date_difference(ParserContext& context, const DateValue& start, const DateValue& end,
                           bool add_day) {
  const bool exact = start.has_time() || end.has_time();
  if (exact && !add_day) return difference_of_instants(context, start, end);
  const std::int64_t days = days_between(start.date, end.date) + (add_day ? 1 : 0);
  MonthsAndDays parts{.months = 0, .days = days};
  if (!add_day) {
    const MonthsAndDays between =
        TRY(months_and_days_between(start.date, end.date, common_calendar(context, start, end)));
    // Below one month the plain count of days stays.
    if (between.months > 0) parts = between;
  }
  const Decimal seconds = days * kSecondsPerDay;
  if (parts.months > 0 && parts.days == 0) {
    return remember_difference(context, {seconds, parts.months}, "days"_unit);
  }
  // The total has to equal the seconds of the returned span: calendar_parts compares the two to
  // tell whether the note belongs to a duration.
  context.edit_notes().calendar_span = CalendarSpan{
      .total_seconds = seconds, .remaining_seconds = 0, .months = parts.months, .days = parts.days};
  return remember_difference(context, {seconds}, "days"_unit);
}

CalcResult date_range_length(ParserContext& context, const DateValue& first, const DateValue& last,
                             bool inclusive) {
  const auto [start, end] = TRY(order_date_range(first, last));
  ++context.operation_count;
  note_interval(context, start, end, std::nullopt);
  // Has to follow note_interval, whose note count_workdays replaces. An empty answer means that no
  // work days were asked for, and the plain difference is given.
  if (auto count = TRY(count_workdays(context, start.date, end.date, inclusive))) {
    return *std::move(count);
  }
  return date_difference(context, start, end, inclusive);
}

// Counts in the locale's calendar, whatever the calendars of the two dates. If no difference can
// be told, the earlier note stays.
void record_calendar_difference(ParserContext& context, const DateValue& end,
                                const DateValue& start) {
  const CalendarId calendar = context.config().locale.calendar;
  if (const auto span = calendar_difference(end, start, calendar, context.clock())) {
    context.edit_notes().calendar_span = span;
  }
}

void note_interval(ParserContext& context, std::int64_t start_ms, std::int64_t end_ms,
                   std::optional<UnitRow> unit) {
  context.note_expression(note::IntervalBetweenDates{
      start_ms, end_ms, unit ? std::optional(UnitRef{*unit}) : std::nullopt});
}

void note_interval(ParserContext& context, const DateValue& start, const DateValue& end,
                   std::optional<UnitRow> unit) {
  // A failure is dropped here: the note is left out and the calculation goes on.
  const auto ends = interval_ends(start, end, context.clock());
  if (ends) note_interval(context, ends->first, ends->second, unit);
}

CalendarId common_calendar(const ParserContext& context, const DateValue& a, const DateValue& b) {
  // Dates of two different calendars are counted in the locale's, which may be neither of them.
  return a.calendar == b.calendar ? a.calendar : context.config().locale.calendar;
}

}  // namespace calculator
