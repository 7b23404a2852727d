// Days named by where they stand from today: "tomorrow", "next friday", "wednesday next week".
#include <algorithm>

#include "parser/dates/date_parts.h"

namespace calculator {
namespace {

CivilDate today(const ParserContext& context) { return context.clock().today(); }

// Has no time of day, unlike weekday_value.
Date day_value(CivilDate date) { return {{.date = date}}; }
/// Weekdays stand for their noon.
Date weekday_value(CivilDate date) {
  return {{.time_of_day = TimeOfDay{.hour = 12}, .date = date}};
}

/// The nearest such day from the given one on, or up to it.
Result<CivilDate> weekday_from(CivilDate date, Weekday weekday) {
  // Looks back from 6 days ahead, so the day itself counts: from a Wednesday, the nearest
  // Wednesday is that same day.
  return previous_or_same_weekday(TRY(civil_date_add_days(date, 6)), weekday);
}
// Looks back from 7 days ahead, so the day itself is left out: from a Friday, the next Friday is a
// week later.
Result<CivilDate> weekday_after(CivilDate date, Weekday weekday) {
  return previous_or_same_weekday(TRY(civil_date_add_days(date, 7)), weekday);
}
// Starts a day earlier, so the day itself never counts: from a Friday, the last one is 7 days
// back.
Result<CivilDate> weekday_before(CivilDate date, Weekday weekday) {
  return previous_or_same_weekday(TRY(civil_date_add_days(date, -1)), weekday);
}

// The offset counts tokens from the current position. Short names are accepted as well as full
// ones.
std::optional<Weekday> weekday_at(const ParserContext& context, std::uint32_t offset) {
  return parse_weekday_name(context.config().locale, context.token_source_text(offset));
}

// The number of days is a template argument so that each variant fits the plain function pointer
// in kForms.
template <int days>
Reading<CalcValue> day_from_today(ParserContext& context) {
  ++context.position;
  return day_value(TRY(civil_date_add_days(today(context), days)));
}

/// "tom 5pm"; the time is left to the caller.
Reading<CalcValue> short_tomorrow(ParserContext& context) {
  if (!time_follows_token(context)) return not_mine;
  // Has to happen before day_from_today moves past the word.
  context.annotate_token(context.position, "dateComponents");
  return day_from_today<1>(context);
}

/// To the second.
Reading<CalcValue> now(ParserContext& context) {
  ++context.position;
  // Whole seconds, turned back into milliseconds, drop the fraction that "current date" keeps.
  const std::int64_t seconds = absl::ToUnixSeconds(context.clock().now());
  return Date{
      TRY(date_value_from_unix_millis(seconds * 1000, DateDisplay::DateTime, context.clock()))};
}

Reading<CalcValue> named_time_today(ParserContext& context) {
  // The time is used without a check, so this function may stand in kForms only next to words that
  // parse_time_of_day can read.
  return Date{TRY(today_at_time_of_day(context, *parse_time_of_day(context)))};
}

void count_question(ParserContext& context) {
  ++context.operation_count;
  context.note_function();
}

// Skips the given number of words and answers with the ISO week, whatever the locale's first
// weekday.
Reading<CalcValue> week_of_today(ParserContext& context, std::uint32_t words) {
  context.position += words;
  count_question(context);
  return Number{iso_week_number(today(context))};
}

Reading<CalcValue> week_number_today(ParserContext& context) {
  // "Week" opens a question only with both words behind it; otherwise nothing is consumed.
  if (!context.peek_words_are(1, {"number", "today"})) return not_mine;
  return week_of_today(context, 3);
}

/// "current week", "current date".
Reading<CalcValue> current(ParserContext& context) {
  if (context.peek_word_is(1, "week")) return week_of_today(context, 2);
  if (!context.peek_word_is(1, "date")) return not_mine;
  context.position += 2;
  count_question(context);
  const std::int64_t now = absl::ToUnixMillis(context.clock().now());
  return Date{TRY(date_value_from_unix_millis(now, DateDisplay::DateTime, context.clock()))};
}

// Today counts: on a Friday "this friday" is today, while "next friday" is a week away.
Reading<CalcValue> this_weekday(ParserContext& context) {
  const std::optional<Weekday> weekday = weekday_at(context, 1);
  if (!weekday) return not_mine;
  context.annotate_token(context.position++, "dateComponents");
  context.annotate_token(context.position++, "datestamp");
  ++context.operation_count;
  return weekday_value(TRY(weekday_from(today(context), *weekday)));
}

/// "next friday", "previous friday".
Reading<CalcValue> neighboring_weekday(ParserContext& context, int step) {
  const std::optional<Weekday> weekday = weekday_at(context, 1);
  if (!weekday) return not_mine;
  if (context.peek_word_is(0, "previous")) {
    context.annotate_token(context.position, "dateComponents");
  }
  context.annotate_token(context.position + 1, "datestamp");
  context.position += 2;
  ++context.operation_count;
  // The nearest one on that side, never today: on a Wednesday "next friday" is two days ahead, not
  // nine.
  const auto nearest = step > 0 ? weekday_after : weekday_before;
  Date value = weekday_value(TRY(nearest(today(context), *weekday)));
  // False for "last" and "previous".
  value.date.coming_weekday = step > 0;
  return value;
}

/// "next month", "last quarter".
Reading<CalcValue> neighboring_period(ParserContext& context, int step) {
  const auto length = period_length_from_word(context.token_source_text(1));
  if (!length) return not_mine;
  context.position += 2;
  ++context.operation_count;
  if (length == PeriodLength::Week) {
    // "Next week" is the day 7 days from today, not the start of that week; the longer periods
    // below do begin on their first day.
    return day_value(TRY(civil_date_add_days(today(context), 7 * step)));
  }
  const CalculatorConfig& config = context.config();
  const CivilDate first = TRY(current_period(config, *length, step)).first;
  // A quarter is answered with its whole span, a month or year with its first day.
  if (length == PeriodLength::Quarter) return quarter_span(config.locale.calendar, first);
  Date value = day_value(first);
  if (length == PeriodLength::Month) value.date.display = DateDisplay::MonthYear;
  return value;
}

/// A step of 1 is "next", one of -1 "last".
template <int step>
Reading<CalcValue> neighbor(ParserContext& context) {
  // If no weekday follows, nothing has been consumed yet, and the period is tried on the same two
  // words.
  if (auto weekday = TRY(neighboring_weekday(context, step))) return weekday;
  return neighboring_period(context, step);
}

// The number tells how many words name the question: one for "difference", two for "time
// difference".
Reading<CalcValue> zone_difference(ParserContext& context) { return time_difference(context, 1); }

Reading<CalcValue> time_question(ParserContext& context) {
  if (context.peek_word_is(1, "difference") || context.peek_word_is(1, "diff")) {
    return time_difference(context, 2);
  }
  return parse_time_question(context);
}

// `read` is called with the position still on `word`, so each function has to move past it itself.
// A word gets one row, since the lookup stops at the first match.
struct Form {
  std::string_view word;
  Reading<CalcValue> (*read)(ParserContext&);
};
constexpr Form kForms[] = {
    {"today", day_from_today<0>},
    {"tomorrow", day_from_today<1>},
    {"yesterday", day_from_today<-1>},
    {"tom", short_tomorrow},
    {"tmr", short_tomorrow},
    {"tmrw", short_tomorrow},
    {"now", now},
    {"noon", named_time_today},
    {"midday", named_time_today},
    {"midnight", named_time_today},
    {"time", time_question},
    {"difference", zone_difference},
    {"diff", zone_difference},
    {"local", parse_local_time_question},
    {"date", parse_date_question},
    {"week", week_number_today},
    {"current", current},
    {"this", this_weekday},
    {"next", neighbor<1>},
    {"last", neighbor<-1>},
    {"previous", neighbor<-1>},
};

/// "wednesday next week".
Reading<CalcValue> weekday_of_week(ParserContext& context, Weekday weekday) {
  // All three words are checked before the position moves, so on not_mine parse_weekday can still
  // read the weekday alone.
  const std::string_view which = context.token_source_text(1);
  const bool current = which == "this", next = which == "next";
  if (!current && !next && which != "last" && which != "previous") return not_mine;
  if (!context.peek_word_is(2, "week")) return not_mine;
  for (int word = 0; word < 3; ++word) {
    context.annotate_token(context.position++, "dateComponents");
  }
  ++context.operation_count;
  const int weeks = current ? 0 : next ? 1 : -1;
  const CivilDate first = TRY(current_period(context.config(), PeriodLength::Week, weeks)).first;
  // The week starts on the locale's first weekday and holds each weekday once. For the Sunday of
  // the week around Wednesday 5 March 2025 this gives 9 March if weeks start on Monday, and 2
  // March if they start on Sunday.
  const CivilDate date = TRY(weekday_from(first, weekday));
  // Only "this" week is moved on, and only if the day is already over; "last week" stays in the
  // past even where the future is preferred.
  if (current && context.prefer_future && date < today(context)) {
    return day_value(TRY(civil_date_add_days(date, 7)));
  }
  return day_value(date);
}

/// The next such day after today, or the last one up to today where the past is meant.
CalcResult weekday_alone(const ParserContext& context, Weekday weekday) {
  // The reference day can be another than today: parse_range_end sets it to the start of a range.
  const CivilDate reference = reference_day(context);
  Date value = weekday_value(TRY(context.prefer_past ? previous_or_same_weekday(reference, weekday)
                                                     : weekday_after(reference, weekday)));
  // Set in both directions, even when the day found lies in the past.
  value.date.coming_weekday = value.date.weekday_only = true;
  return value;
}

/// A short name counts only before a time: "sun" and "mar" mean other things too.
Reading<CalcValue> parse_weekday(ParserContext& context, std::string_view word) {
  const LocaleProfile& locale = context.config().locale;
  const std::optional<Weekday> weekday = parse_weekday_name(locale, word);
  if (!weekday) return not_mine;
  // Goes first, or "wednesday next week" would end after its first word. A short name is enough
  // here, as the words behind it make the meaning clear.
  if (auto value = TRY(weekday_of_week(context, *weekday))) return value;
  if (const auto full = parse_full_weekday_name(locale, word)) {
    ++context.position;
    return weekday_alone(context, *full);
  }
  if (!time_follows_token(context)) return not_mine;
  context.annotate_token(context.position++, "datestamp");
  return weekday_alone(context, *weekday);
}

}  // namespace

Reading<CalcValue> parse_relative_day(ParserContext& context, std::string_view word) {
  const auto* form = std::ranges::find(kForms, word, &Form::word);
  // The form's answer is final: if it gives not_mine, the word is not tried as a weekday.
  if (form != std::end(kForms)) return form->read(context);
  return parse_weekday(context, word);
}

}  // namespace calculator
