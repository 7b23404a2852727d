// Questions about the calendar and the sky: "sunset in Paris", "day of the year", "moon phase".
#include <algorithm>

#include "calendar/calendar_system.h"
#include "calendar/period_progress.h"
#include "calendar/sky.h"
#include "parser/dates/intervals.h"
#include "parser/phrases/sentence.h"
#include "places/distance.h"
#include "time/zoned_dates.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// The date that a question is about: "on 21 june", "of christmas", or today when none is given.
Result<DateValue> parse_date_clause(ParserContext& context) {
  // A conversion word is left unread, so that the answer for today can still be converted by what
  // follows.
  if (context.at_end() || is_conversion_word(context.token_source_text())) {
    // Today carries the locale's calendar, because the day and week numbers below are counted in
    // the calendar of the date.
    return DateValue{.date = context.clock().today(), .calendar = context.config().locale.calendar};
  }
  context.eat_any_word({"on", "of", "for"});
  return expect_date(evaluate_date_expression(context), "date component");
}

// Sun

/// The day at a place: "on 21 june", or today there.
Result<CivilDate> parse_day_at(ParserContext& context, const ZoneSpec& zone) {
  // Without "on" nothing is read, and the day is the one at the place, which can differ from the
  // system's date.
  if (context.peek_word_is(0, "on")) return TRY(parse_date_clause(context)).date;
  return TRY(now_in_zone(zone, context.clock())).date;
}

Result<ZoneSpec> zone_of(const ZoneReference& place) {
  const std::optional<std::string_view> id = canonical_time_zone_id(place);
  if (!id) return error_unrecognized("timezone");
  return ZoneSpec::named(*id);
}

/// The place behind "in"; `question` is for the error.
Result<ZoneReference> parse_place(ParserContext& context, std::string_view question) {
  // The name of a place is tried first. If that fails, a second reading as a zone only decides
  // which error is given.
  if (auto place = parse_time_zone_name(context, true)) return *std::move(place);
  // A zone alone, such as UTC, lies nowhere.
  if (parse_time_zone_spec(context, true)) return error_no_value();
  return error_unrecognized(question);
}

CalcResult tell_solar_event(ParserContext& context, SolarEvent event) {
  context.note_expression(note::Plain{});
  const ZoneReference place = TRY(parse_place(context, "solar event"));
  const ZoneSpec zone = TRY(zone_of(place));
  // Has to be asked before the date is read, since afterwards the position is at the end in either
  // case. The answer is needed again for the flag below.
  const bool today = context.at_end();
  // Three ways to the day: none written means today at the place; "on" is eaten by
  // parse_date_clause; otherwise the rest is read as a date, as in "sunset in Paris tomorrow".
  const DateValue day = TRY(today ? now_in_zone(zone, context.clock())
                            : context.peek_word_is(0, "on")
                                ? parse_date_clause(context)
                                : expect_date(evaluate_date_expression(context), "solar event"));
  // The date must use up the line; leftover words make the whole question an error.
  if (!context.at_end()) return error_unrecognized("solar event");
  // The event comes back as a moment in milliseconds, which the next step turns into clock time in
  // the zone of the place, not of the user.
  const std::int64_t millis = TRY(solar_event_date(
      day.date, TRY(location_of(place)), event, TRY(time_zone_from_spec(zone, context.clock()))));
  DateValue moment = TRY(date_value_from_millis_in_zone(millis, zone, context.clock()));
  // Set only when no day was written: the result then counts as a mere time of day, which words
  // such as "before" treat differently from a time on a fixed date.
  moment.time_if_today = today;
  return Date{moment};
}
CalcResult tell_sunrise(ParserContext& context) {
  return tell_solar_event(context, SolarEvent::Sunrise);
}
CalcResult tell_sunset(ParserContext& context) {
  return tell_solar_event(context, SolarEvent::Sunset);
}

/// "on june 21" or nothing: the hours of daylight at the place.
CalcResult daylight_duration(ParserContext& context, const ZoneReference& place) {
  // The length of the day is worked out from the date and the latitude alone; the zone serves only
  // to find today's date at the place. Shared by "daylight in oslo" and "oslo daylight hours".
  const CivilDate day = TRY(parse_day_at(context, TRY(zone_of(place))));
  return Timespan{daylight_seconds(day, TRY(location_of(place)).latitude)};
}

CalcResult tell_daylight(ParserContext& context) {
  return daylight_duration(context, TRY(parse_place(context, "daylight hours")));
}

// Moon and calendar

CalcResult tell_moon_phase(ParserContext& context) {
  // Reads nothing from the line; the phase is that of today's date on the clock.
  return RawString{std::string(moon_phase_name(context.clock().today()))};
}

CalcResult tell_lunar_day(ParserContext& context) {
  // Uses the civil date directly, so the calendar in which the date was written has no effect
  // here.
  return Number{moon_cycle_day(TRY(parse_date_clause(context)).date)};
}

CalcResult tell_day_of_year(ParserContext& context) {
  const DateValue day = TRY(parse_date_clause(context));
  // Counted in the calendar that the date carries. In the Gregorian one, 1 February gives 31 + 1 =
  // 32.
  return Number{to_calendar_date(day.date, day.calendar).day_of_year};
}

CalcResult tell_day_of_month(ParserContext& context) {
  const DateValue day = TRY(parse_date_clause(context));
  return Number{to_calendar_date(day.date, day.calendar).day};
}

CalcResult tell_week_of_month(ParserContext& context) {
  const DateValue day = TRY(parse_date_clause(context));
  // The calendar goes along because it decides where the month begins.
  return Number{week_of_month(day.date, day.calendar)};
}

CalcResult tell_minutes_left_today(ParserContext& context) {
  // Counts from the clock's present moment to the end of its own day, so the result shrinks with
  // every evaluation.
  return TRY(remaining_until_end_of(context.clock().today(), "minutes"_unit, context.clock()));
}

CalcResult tell_seconds_left_today(ParserContext& context) {
  return TRY(remaining_until_end_of(context.clock().today(), "seconds"_unit, context.clock()));
}

/// What answers a question from the rest of the line.
template <CalcResult (*answer)(ParserContext&)>
RuleOutcome answered_by(ParserContext& context) {
  // The answer is a template argument, which gives every question the same plain function
  // signature for the table. The operation is counted even if the answer then fails.
  ++context.operation_count;
  return TRY(answer(context));
}

// Spellings that end in "in" leave the position at the place, where parse_place begins to read.
// The others are followed by an optional date or by nothing. Several spellings may share one
// answer.
constexpr Sentence kQuestions[] = {
    {"workhours", answered_by<tell_work_hours>},
    {"work hours", answered_by<tell_work_hours>},
    {"sunrise in", answered_by<tell_sunrise>},
    {"sunset in", answered_by<tell_sunset>},
    {"day number", answered_by<tell_day_of_year>},
    {"day of year", answered_by<tell_day_of_year>},
    {"day of the year", answered_by<tell_day_of_year>},
    {"day of month", answered_by<tell_day_of_month>},
    {"day of the month", answered_by<tell_day_of_month>},
    {"week of month", answered_by<tell_week_of_month>},
    {"week of the month", answered_by<tell_week_of_month>},
    {"moonphase phase", answered_by<tell_moon_phase>},
    {"moonphase", answered_by<tell_moon_phase>},
    {"moon phase", answered_by<tell_moon_phase>},
    {"moon day", answered_by<tell_lunar_day>},
    {"lunar day", answered_by<tell_lunar_day>},
    {"daylight hours in", answered_by<tell_daylight>},
    {"sunlight hours in", answered_by<tell_daylight>},
    {"daylight in", answered_by<tell_daylight>},
    {"sunlight in", answered_by<tell_daylight>},
    {"hours of daylight in", answered_by<tell_daylight>},
    {"hours of sunlight in", answered_by<tell_daylight>},
    {"minutes remaining in today", answered_by<tell_minutes_left_today>},
    {"minutes left in today", answered_by<tell_minutes_left_today>},
    {"seconds remaining in today", answered_by<tell_seconds_left_today>},
    {"seconds left in today", answered_by<tell_seconds_left_today>},
};

/// "week percent".
Reading<CalcValue> parse_progress(ParserContext& context, LookAhead words) {
  constexpr std::string_view kPeriods[] = {"day", "week", "month", "year"};
  // The check for an empty look-ahead must stay first, as words[0] is read right behind it. A
  // period alone is not enough: "week" without a percent word belongs to other rules.
  if (words.empty() || std::ranges::find(kPeriods, words[0]) == std::end(kPeriods) ||
      !peek_percent_word(context, 1)) {
    return not_mine;
  }
  context.position += 2;
  ++context.operation_count;
  return elapsed_part(context, words[0]);
}

RuleOutcome answer_question(ParserContext& context, LookAhead words) {
  // Fixed sentences go first, then the freer phrases in this order; the first to give a value
  // wins. `not_mine` passes to the next, but an error ends the search at once.
  if (auto outcome = TRY(read_sentence(kQuestions, context, words))) return outcome;
  for (const auto parse : {parse_progress, parse_countdown_phrase, parse_interval_phrase}) {
    if (auto value = TRY(parse(context, words))) return *std::move(value);
  }
  return not_mine;
}

}  // namespace

/// "oslo daylight hours on june 21".
RuleOutcome rule_daylight_of_place(ParserContext& context, LookAhead) {
  // A cheap look ahead that spares most lines the search for a place name.
  if (!word_ahead(context, "daylight") && !word_ahead(context, "sunlight")) return not_mine;
  Attempt attempt(context);
  const std::optional<ZoneReference> place = parse_time_zone_name(context, false);
  // All three parts are needed. If "hours" is missing, the attempt gives back the place as well,
  // and the line is open to other rules.
  if (!place || !context.eat_any_word({"sunlight", "daylight"}) || !context.eat_word("hours")) {
    return not_mine;
  }
  attempt.keep();
  ++context.operation_count;
  return TRY(daylight_duration(context, *place));
}

/// In these questions "12/25" is a date, and no quotient.
RuleOutcome rule_calendar(ParserContext& context, LookAhead words) {
  const bool before = std::exchange(context.allows_short_dates, true);
  RuleOutcome answer = answer_question(context, words);
  // The outcome is held in a variable rather than passed through TRY, so the setting is put back
  // after an answer, an error and `not_mine` alike.
  context.allows_short_dates = before;
  return answer;
}

CalcResult elapsed_part(const ParserContext& context, std::string_view period) {
  const LocaleProfile& locale = context.config().locale;
  // The first weekday matters for "week": if it is Monday, Wednesday noon is 2.5 of 7 days, about
  // 0.357. The fraction goes into Percentage as it is, not multiplied by 100.
  const double elapsed =
      TRY(period_elapsed_fraction(period, locale.first_weekday, locale.calendar, context.clock()));
  return Percentage{TRY(decimal_from_f64(elapsed))};
}

}  // namespace calculator
