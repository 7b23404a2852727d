// Weeks, months, quarters and years, and the days on which they start and end.
#include <algorithm>

#include "calendar/calendar_system.h"
#include "parser/dates/date_parts.h"

namespace calculator {
namespace {

// One step of a period. In a year `months` stays 0, which current_period tests before it divides
// by it.
struct Length {
  int years = 0;
  int months = 0;
};
constexpr Length kMonth{.months = 1};
constexpr Length kQuarter{.months = 3};
constexpr Length kYear{.years = 1};

Result<DatePeriod> period_from(CivilDate first, CalendarId calendar, Length length) {
  // The last day is the one before the next period starts, so no month lengths are needed: from 1
  // March the next start is 1 April and the period ends on 31 March.
  const CivilDate next =
      TRY(add_calendar_years_months(first, calendar, length.years, length.months));
  return DatePeriod{first, TRY(civil_date_add_days(next, -1))};
}

struct Determiner {
  std::string_view word;
  int offset;
};
constexpr Determiner kDeterminers[] = {
    {"the", 0}, {"this", 0}, {"next", 1}, {"last", -1}, {"previous", -1}};

// Moves on only if a determiner is there. The result 0 stands for "the" and "this" as well as for
// none at all, so callers can't tell these apart.
int eat_determiner(ParserContext& context) {
  const auto* row = std::ranges::find(kDeterminers, context.token_source_text(), &Determiner::word);
  if (row == std::end(kDeterminers)) return 0;
  ++context.position;
  return row->offset;
}

// Both fields are left behind for whoever asked for the period, such as parse_period_boundary.
// They are cleared before a new reading, or the calendar of an earlier month would stick to it.
void forget_period(ParserContext& context) {
  context.period_year_implied = false;
  context.period_calendar.reset();
}

/// "2025".
Reading<DatePeriod> parse_whole_year(ParserContext& context, const Decimal& number) {
  const CalendarId own = context.config().locale.calendar;
  // Numbers below 1000 are years only in calendars with short years. The check comes before the
  // position moves and before the cast to int.
  if (!number.is_integer() || number < (has_short_years(own) ? 1 : 1000) || number > 9999) {
    return not_mine;
  }
  ++context.position;
  const int year = static_cast<int>(number.to_int128());
  const CalendarId calendar = calendar_of_year(own, year, context.clock());
  return period_from(TRY(calendar_date_in(calendar, year, 1, context.clock())), calendar, kYear);
}

/// The year after the name of a month or quarter, else the current one.
Result<int> parse_period_year(ParserContext& context, CalendarId calendar) {
  const std::optional<int> year = TRY(parse_year(context, calendar));
  // Tells parse_period_boundary that no year was written, so that it can roll the date to the side
  // that is meant.
  context.period_year_implied = !year;
  return year ? *year : current_calendar_year(calendar, context.clock());
}

/// "March", "March 2025".
Reading<DatePeriod> parse_month_period(ParserContext& context) {
  const std::optional<MonthName> month = parse_month_words(context);
  if (!month) return not_mine;
  const LocaleProfile& locale = context.config().locale;
  // Noted only if the name belongs to a calendar other than the locale's; unset stands for the
  // locale's own.
  if (month->calendar != locale.calendar) context.period_calendar = month->calendar;
  const int year = TRY(parse_period_year(context, month->calendar));
  const CivilDate first = TRY(month_name_date(locale, year, month->text, 1, context.clock()));
  return period_from(first, month->calendar, kMonth);
}

/// "Q3", "Q3 2025".
Reading<DatePeriod> parse_quarter_period(ParserContext& context) {
  const std::optional<int> quarter = eat_quarter(context);
  if (!quarter) return not_mine;
  const CalendarId own = context.config().locale.calendar;
  const int year = TRY(parse_period_year(context, own));
  const CalendarId calendar = calendar_of_year(own, year, context.clock());
  const CivilDate first = TRY(first_day_of_quarter(calendar, year, *quarter, context.clock()));
  return period_from(first, calendar, kQuarter);
}

/// Monday of a week of the ISO calendar.
Result<CivilDate> first_day_of_week(int week, int year) {
  // By the ISO rules 4 January lies in week 1 and 28 December in the last week. In 2025 the first
  // Monday is 30 December 2024, and week 10 starts 63 days later, on 3 March. Week 53 is refused
  // in a year with only 52.
  const CivilDate in_first_week{static_cast<std::int16_t>(year), 1, 4};
  const CivilDate in_last_week{static_cast<std::int16_t>(year), 12, 28};
  if (week < 1 || week > iso_week_number(in_last_week)) return error_out_of_range();
  return civil_date_add_days(TRY(previous_or_same_weekday(in_first_week, 1)), 7 * (week - 1));
}

}  // namespace

// Matches the singular in lower case only; "weeks" gives nothing.
std::optional<PeriodLength> period_length_from_word(std::string_view lower_case_word) {
  if (lower_case_word == "week") return PeriodLength::Week;
  if (lower_case_word == "month") return PeriodLength::Month;
  if (lower_case_word == "quarter") return PeriodLength::Quarter;
  if (lower_case_word == "year") return PeriodLength::Year;
  return std::nullopt;
}

// The period around today, moved by `offset` whole periods: -1 is the previous one, 1 the next.
Result<DatePeriod> current_period(const CalculatorConfig& config, PeriodLength length, int offset) {
  const CalendarId calendar = config.locale.calendar;
  const CivilDate today = config.clock->today();
  if (length == PeriodLength::Week) {
    // Weeks start on the locale's first weekday here, while numbered weeks start on Monday.
    const CivilDate start = TRY(previous_or_same_weekday(today, config.locale.first_weekday));
    const CivilDate first = TRY(civil_date_add_days(start, 7 * offset));
    return DatePeriod{first, TRY(civil_date_add_days(first, 6))};
  }
  const CalendarDate now = to_calendar_date(today, calendar);
  const Length step = length == PeriodLength::Month     ? kMonth
                      : length == PeriodLength::Quarter ? kQuarter
                                                        : kYear;
  // Back to the first month of the step: August gives 8 - 7 % 3 = 7, the start of its quarter, and
  // for a step of one month nothing is taken off. A year has no months in its step and starts with
  // month 1, which also avoids a division by zero.
  const int first_month = step.months == 0 ? 1 : now.month - (now.month - 1) % step.months;
  const CivilDate start = TRY(calendar_date_from_fields(calendar, now.year, first_month, 1));
  const CivilDate first =
      TRY(add_calendar_years_months(start, calendar, step.years * offset, step.months * offset));
  return period_from(first, calendar, step);
}

Result<CivilDate> first_day_of_quarter(CalendarId calendar, int year, int quarter,
                                       const Clock& clock) {
  // Quarter 3 starts in month 3 * 2 + 1 = 7.
  return calendar_date_in(calendar, year, kQuarter.months * (quarter - 1) + 1, clock);
}

CalcResult quarter_span(CalendarId calendar, CivilDate first_day) {
  Datespan span;
  span.start.date = first_day;
  // This end is the first day of the next quarter, not the last day of this one as in a
  // DatePeriod.
  span.end.date = TRY(add_calendar_years_months(first_day, calendar, 0, kQuarter.months));
  span.start.calendar = span.end.calendar = calendar;
  return span;
}

Reading<DatePeriod> parse_week_number(ParserContext& context) {
  const auto* number = context.peek_as<token::Number>(1);
  if (number == nullptr || !context.peek_word_is(0, "week")) return not_mine;
  const Decimal week = number->value;
  // Only the upper bound is checked here, which also keeps the cast below in range;
  // first_day_of_week refuses weeks below 1 and a week 53 the year doesn't have.
  if (!week.is_integer() || week > 53) return error_out_of_range();
  context.position += 2;
  // After "of" or "in" a year is required; without them the current one is used.
  const bool year_expected = context.eat_any_word({"of", "in"});
  int year = context.clock().current_year();
  if (const auto* written = context.peek_as<token::Number>()) {
    const Decimal value = written->value;
    if (!value.is_integer() || value < 1000 || value > 9999) return error_out_of_range();
    // The year is written in the locale's calendar, but ISO weeks are counted in Gregorian years.
    year = gregorian_year(context.config().locale.calendar, static_cast<int>(value.to_int128()),
                          context.clock());
    ++context.position;
  } else if (year_expected) {
    return error_unrecognized("week year");
  }
  const CivilDate monday = TRY(first_day_of_week(static_cast<int>(week.to_int128()), year));
  // `last` is the Monday after the week here, not its Sunday; parse_named_period takes the extra
  // day off.
  return DatePeriod{monday, TRY(civil_date_add_days(monday, 7))};
}

Reading<DatePeriod> parse_period_of_year(ParserContext& context) {
  Attempt attempt(context);
  const int offset = eat_determiner(context);
  const auto length = period_length_from_word(context.token_source_text());
  if (!length) return not_mine;
  ++context.position;
  // "Week 12" is a numbered week and is left to parse_week_number.
  if (length == PeriodLength::Week && context.peek_as<token::Number>()) return not_mine;
  forget_period(context);
  // Kept before the period is computed, so a failure there counts as the answer to these words.
  attempt.keep();
  return current_period(context.config(), *length, offset);
}

Reading<DatePeriod> parse_named_period(ParserContext& context) {
  forget_period(context);
  if (const auto* number = context.peek_as<token::Number>()) {
    // A number is a year or nothing: if it doesn't fit, no other form is tried.
    return parse_whole_year(context, number->value);
  }
  if (auto week = TRY(parse_week_number(context))) {
    // Brings the week in line with the other periods, whose `last` is still part of them.
    week->last = TRY(civil_date_add_days(week->last, -1));
    return week;
  }
  if (auto month = TRY(parse_month_period(context))) return month;
  return parse_quarter_period(context);
}

Reading<CalcValue> parse_period_boundary(ParserContext& context) {
  Attempt attempt(context);
  context.eat_word("the");
  const bool end = context.eat_word("end");
  if (!end && !context.eat_any_word({"beginning", "start"})) return not_mine;
  if (!context.eat_word("of")) return not_mine;
  // The relative form goes first, as parse_named_period doesn't know "this month" or "next year".
  std::optional<DatePeriod> period = TRY(parse_period_of_year(context));
  if (!period) period = TRY(parse_named_period(context));
  if (!period) return not_mine;

  DateValue value;
  value.date = end ? period->last : period->first;
  // Lets to_target count "until the end of march" as the rest of a period, not as the way to a
  // date.
  value.ends_period = end;
  // parse_month_period leaves period_calendar unset for the locale's own months, so March in a
  // Gregorian locale gives false here.
  value.gregorian_input = context.period_calendar == CalendarId::Gregorian;
  value.calendar = context.period_calendar.value_or(context.config().locale.calendar);
  // Set only where no year was written. The value is false because parse_range_end reads an end
  // anew when it is true.
  if (context.period_year_implied) value.inferred_year = false;
  const CivilDate today = reference_day(context);
  // A preference for the future, or a host that picks dates, outweighs one for the past.
  if (context.prefer_future || context.config().picks_dates()) {
    value = TRY(roll_inferred_year_forward(value, today));
  } else if (context.prefer_past) {
    value = TRY(roll_inferred_year_back(value, today));
  }
  ++context.operation_count;
  return attempt.keep(Date{value});
}

}  // namespace calculator
