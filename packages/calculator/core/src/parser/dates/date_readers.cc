// Dates written with a month ("March 21", "21st of March 2025", "3/21") and holidays.
#include "calendar/calendar_system.h"
#include "calendar/special_days.h"
#include "parser/dates/date_parts.h"

namespace calculator {
namespace {

constexpr int kLongestMonth = 31;
constexpr int kLastYear = 9999;
// From 1896 to 1904, for example, as 1900 was no leap year. Both loops below include the last
// year.
constexpr int kYearsWithEveryDate = 8;  // 29 February may be away that long

bool writes_day_first(const LocaleProfile& locale) {
  return locale.date_style == DateStyle::DayMonth || locale.date_style == DateStyle::DottedDayMonth;
}

/// The first such day from `earliest` on.
std::optional<CivilDate> next_day_and_month(CalendarId calendar, CivilDate earliest, int month,
                                            int day) {
  // The search starts in the year of `earliest` and passes over years that lack the day. For 29
  // February from 1 March 2025 on, 2025 to 2027 give nothing and 2028 is returned.
  const int year = to_calendar_date(earliest, calendar).year;
  for (int next = year; next <= year + kYearsWithEveryDate; ++next) {
    const auto date = calendar_date_from_fields(calendar, next, month, day);
    if (date && *date >= earliest) return *date;
  }
  return std::nullopt;
}

/// A day of a month in the year that was written, else in the one that is most likely meant.
Result<CivilDate> resolve_day(const ParserContext& context, const MonthName& month, int day,
                              std::optional<int> year) {
  const LocaleProfile& locale = context.config().locale;
  const Clock& clock = context.clock();
  // A written year is final: if the day doesn't exist in it, the error is returned and no other
  // year is tried.
  if (year) return month_name_date(locale, *year, month.text, day, clock);
  // Here the day is looked for from the reference day on. Otherwise the current year is taken even
  // if the day has passed: in November, "June 10" is last June's.
  if (context.config().picks_dates() || context.prefer_future) {
    return next_month_name_date(locale, reference_day(context), month.text, day);
  }
  const int first = current_calendar_year(month.calendar, clock);
  const Result<CivilDate> this_year = month_name_date(locale, first, month.text, day, clock);
  if (this_year) return this_year;
  // Reached only when this year lacks the day, as with 29 February. If no later year has it
  // either, the error for this year is the one reported.
  for (int next = first + 1; next <= first + kYearsWithEveryDate; ++next) {
    if (const auto date = month_name_date(locale, next, month.text, day, clock)) return date;
  }
  return this_year;
}

/// The day of a month, with the year that may follow.
CalcResult finish_day_and_month(ParserContext& context, const MonthName& month, int day) {
  // The year has to be read before the day is resolved, because its absence is what sets off the
  // search for a likely one.
  const std::optional<int> year = TRY(parse_year(context, month.calendar));
  const CivilDate date = TRY(resolve_day(context, month, day, year));
  // An empty `inferred_year` means that the year was written. `Countdown::find_target` tests only
  // whether it holds a value, so even `false` lets a target be read again for another year.
  return Date{{.date = date,
               .gregorian_input = month.calendar == CalendarId::Gregorian,
               .year_omitted = !year,
               .inferred_year = year ? std::nullopt : std::optional(false)}};
}

std::optional<int> day_of_month(const Decimal& number) {
  // 31 is the limit for any month; whether this month has the day is found out when the date is
  // built.
  if (!number.is_integer() || number < 1 || number > kLongestMonth) return std::nullopt;
  return static_cast<int>(number.to_int128());
}

/// "st" in "21st"; it need not fit the number.
void skip_ordinal_suffix(ParserContext& context) {
  const Token* token = context.peek();
  // `glued` means joined to the token before, so the "st" of "21 st" is left unread.
  if (token != nullptr && token->glued) context.eat_any_word({"st", "nd", "rd", "th"});
}

/// The comma of "March 21, 2025" or "March 21, 9:30", but not that of "max(March 21, April 5)".
void skip_comma_inside_date(ParserContext& context) {
  if (!context.peek_is(Symbol::Comma)) return;
  // A comma that ends the input is dropped too, so "March 21," can still be read while the year is
  // being typed.
  if (context.is_last() || context.peek_as<token::Number>(1) || time_follows_token(context)) {
    ++context.position;
  }
}

/// "Q3", "Q3 2025".
Reading<CalcValue> parse_quarter(ParserContext& context) {
  const std::optional<int> quarter = eat_quarter(context);
  if (!quarter) return not_mine;
  const Clock& clock = context.clock();
  const CalendarId own = context.config().locale.calendar;
  const std::optional<int> written = TRY(parse_year(context, own));
  const int year = written ? *written : current_calendar_year(own, clock);
  // The calendar is chosen by the year, and both the first day and the span must use that same one
  // rather than the locale's own.
  const CalendarId calendar = calendar_of_year(own, year, clock);
  CalcValue span =
      TRY(quarter_span(calendar, TRY(first_day_of_quarter(calendar, year, *quarter, clock))));
  // Without a written year the current one was filled in, and the start has to say so. This relies
  // on `quarter_span` returning a `Datespan`.
  if (!written) std::get<Datespan>(span).start.inferred_year = false;
  return span;
}

/// "Christmas to today" and "new year at 9am to now" begin at the last one.
bool runs_to_today(ParserContext& context) {
  // Never kept: the time and the "to today" are only looked at, and remain for whoever reads the
  // rest of the sentence.
  const Attempt attempt(context);
  eat_at_sign(context);
  parse_time_of_day(context);
  return context.eat_any_word({"to", "and", "until", "till", "through"}) &&
         context.eat_any_word({"today", "now"});
}

}  // namespace

// The number must already be behind the position; `read_number` and `parse_the_day_ordinal` step
// over it before they call.
Reading<CalcValue> parse_day_ordinal(ParserContext& context, const Decimal& number) {
  const std::optional<int> day = day_of_month(number);
  if (!day) return not_mine;
  Attempt attempt(context);
  skip_ordinal_suffix(context);
  context.eat_word("of");
  const std::optional<MonthName> month = parse_month_words(context);
  // "out" is October's short name in Portuguese, so "3 out" alone would be a date; the "of" after
  // it shows that a fraction is meant.
  if (!month || context.peek_word_is(0, "of")) return not_mine;  // "3 out of 4", in Brazil
  return attempt.keep(finish_day_and_month(context, *month, *day));
}

Reading<CalcValue> parse_the_day_ordinal(ParserContext& context) {
  const auto* number = context.peek_as<token::Number>(1);
  if (number == nullptr || !context.peek_word_is(0, "the")) return not_mine;
  Attempt attempt(context);
  // Passes "the" and the number together. If no month follows, the attempt gives both back.
  context.position += 2;
  auto date = TRY(parse_day_ordinal(context, number->value));
  if (date) attempt.keep();
  return date;
}

std::optional<Date> parse_numeric_month_day(ParserContext& context, const Decimal& first) {
  const LocaleProfile& locale = context.config().locale;
  if (locale.calendar != CalendarId::Gregorian) return std::nullopt;
  const auto is_separator = [&](std::uint32_t offset) {
    return context.peek_is(Symbol::Slash, offset) || context.peek_is(Symbol::Minus, offset);
  };
  const auto* second = context.peek_as<token::Number>(1);
  // All three tokens must touch: "3/21" can be a date, while "3 / 21" is left as a division.
  if (!is_separator(0) || !context.peek()->glued || !second || !context.peek(1)->glued) {
    return std::nullopt;
  }
  const Token* after = context.peek(2);
  // A further number or separator joined on, as in "3/21/7", makes it more than a month and a day,
  // so nothing is read.
  if (after != nullptr && after->glued && (after->as<token::Number>() || is_separator(2))) {
    return std::nullopt;
  }
  std::optional<int> month = day_of_month(first);
  std::optional<int> day = day_of_month(second->value);
  if (!month || !day) return std::nullopt;
  // The first number starts out as the month. With the day first, "21-3" is swapped to month 3,
  // day 21. "3/21" becomes month 21, which the next line swaps back to month 3.
  if (writes_day_first(locale)) std::swap(month, day);
  if (*month > 12) std::swap(month, day);
  // Searching from 1 January keeps a day that has passed in this year; a day that this year lacks
  // moves on to a later one.
  const CivilDate new_year{context.clock().today().year, 1, 1};
  const auto date = next_day_and_month(CalendarId::Gregorian, new_year, *month, *day);
  if (!date) return std::nullopt;
  // Only the separator and the second number are left to pass, since the caller has passed the
  // first.
  context.position += 2;
  return Date{{.date = *date, .year_omitted = true, .inferred_year = false}};
}

// Unlike `parse_numeric_month_day`, this starts on the first number itself, needs the second to be
// the last token, and searches from today, so a day that has passed is next year's.
std::optional<Date> parse_picked_month_day(ParserContext& context) {
  const auto* first = context.peek_as<token::Number>();
  const auto* second = context.peek_as<token::Number>(2);
  if (context.config().input_mode != InputMode::DatePicker || first == nullptr ||
      !context.peek_is(Symbol::Slash, 1) || second == nullptr || !context.is_last(2)) {
    return std::nullopt;
  }
  std::optional<int> month = day_of_month(first->value);
  std::optional<int> day = day_of_month(second->value);
  if (!month || !day) return std::nullopt;
  const LocaleProfile& locale = context.config().locale;
  if (writes_day_first(locale)) std::swap(month, day);
  const auto date = next_day_and_month(locale.calendar, context.clock().today(), *month, *day);
  if (!date) return std::nullopt;
  context.position += 3;
  DateValue value{.date = *date, .year_omitted = true, .inferred_year = false};
  // `evaluate_date_expression` does this for its own readers; this one is not among them and has
  // to mark its value itself.
  set_shown_calendar(context, value);
  mark_date_differs_from_today(context, value);
  return Date{value};
}

Reading<CalcValue> parse_month_first_date(ParserContext& context, std::string_view word) {
  const LocaleProfile& locale = context.config().locale;
  // "mar 5pm" is a Tuesday where the language has it.
  if (time_follows_token(context) && parse_weekday_name(locale, word)) return not_mine;
  const std::optional<MonthName> month = parse_month_words(context);
  // No month name: the word may still be a quarter, and if it isn't, `read_word` goes on to the
  // relative days.
  if (!month) return parse_quarter(context);

  const auto* number = context.peek_as<token::Number>();
  // A month with nothing to count after it is an error, which ends the search in `read_word`.
  if (number == nullptr) return error_no_value();
  if (!number->value.is_integer()) return error_unrecognized("date");
  const std::optional<std::int64_t> day_or_year = number->value.to_int64();
  if (!day_or_year || *day_or_year > kLastYear) return error_out_of_range();
  ++context.position;
  // Up to 31 the number is a day, above that a year: "March 25" is the 25th, "March 2025" the
  // month.
  if (*day_or_year <= kLongestMonth) {
    skip_ordinal_suffix(context);
    skip_comma_inside_date(context);
    return finish_day_and_month(context, *month, static_cast<int>(*day_or_year));
  }
  const int year = static_cast<int>(*day_or_year);
  // The first of the month stands for the whole of it; `MonthYear` keeps that day from being
  // shown.
  const CivilDate date = TRY(month_name_date(locale, year, month->text, 1, context.clock()));
  return Date{{.date = date,
               .gregorian_input = month->calendar == CalendarId::Gregorian,
               .display = DateDisplay::MonthYear}};
}

Reading<CalcValue> parse_special_day(ParserContext& context) {
  const WordRun words =
      context.lower_words_ahead(special_day_max_words(context.token_source_text()));
  // Starts from the most words that a special day with this first word can have and drops them
  // from the end, so the longest known name wins.
  std::uint32_t count = words.count();
  while (count > 0 && !is_special_day(words.first(count))) --count;
  if (count == 0) return not_mine;
  const std::string_view phrase = words.first(count);
  context.position += count;

  std::optional<int> year = TRY(parse_year(context, CalendarId::Gregorian));
  // The holiday lookup takes Gregorian years, so a year written in the locale's calendar is
  // converted first.
  if (year) year = gregorian_year(context.config().locale.calendar, *year, context.clock());
  const CivilDate reference = reference_day(context);
  // A written year settles the date, so the direction matters only without one. Then the next such
  // day is taken, unless the context prefers the past or the phrase runs up to today, where the
  // next one would lie after the end.
  const bool past = !year && (context.prefer_past || runs_to_today(context));
  const std::optional<CivilDate> date = TRY(year   ? special_day_date(phrase, *year)
                                            : past ? previous_special_day(phrase, reference)
                                                   : next_special_day(phrase, reference));
  if (!date) return error_unrecognized("event");
  return Date{{.date = *date,
               .ends_period = phrase.starts_with("end "),
               .inferred_year = year ? std::nullopt : std::optional(true)}};
}

Reading<CalcValue> parse_unix_timestamp_phrase(ParserContext& context) {
  Attempt attempt(context);
  if (!context.eat_word("unix")) return not_mine;
  // Takes "unix", "unix time", "unix timestamp" and "unix time stamp" alike.
  if (context.eat_any_word({"timestamp", "time"})) context.eat_word("stamp");
  // The sign is a token of its own and is applied when the number is converted: "unix time -86400"
  // is a day before the epoch, 31 December 1969 in UTC.
  const bool negative = context.eat(Symbol::Minus);
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  ++context.position;
  const bool milliseconds = parse_milliseconds_word(context);
  ++context.operation_count;
  context.note_expression(note::Plain{});
  // Kept before the conversion, so a number out of range is reported as an error of this phrase
  // and not offered to other readers.
  attempt.keep();
  return timestamp_to_date_value(negative ? -number->value : number->value, milliseconds,
                                 context.clock());
}

}  // namespace calculator
