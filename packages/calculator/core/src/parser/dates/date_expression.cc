// A date in any of its forms, and a date with a time of day.
#include "calendar/calendar_year.h"
#include "parser/dates/date_parts.h"

namespace calculator {
namespace {

// The number is stepped over first, because both readers expect the position just after it. If
// neither finds a date, the attempt puts the position back on the number.
Reading<CalcValue> read_number(ParserContext& context, const Decimal& number) {
  Attempt attempt(context);
  ++context.position;
  auto date = TRY(parse_day_ordinal(context, number));
  // The form with a slash or minus is read only where the context allows it; elsewhere "3/21" is
  // not taken as a date here.
  if (!date && context.allows_short_dates) date = parse_numeric_month_day(context, number);
  if (date) attempt.keep();
  return date;
}

// The first reader that takes the words wins. `TRY` passes an error straight on, so a reader that
// recognizes its phrase but can't finish it also keeps the later ones from trying.
Reading<CalcValue> read_word(ParserContext& context) {
  const std::string_view word = context.token_source_text();
  if (auto date = TRY(parse_the_day_ordinal(context))) return date;
  if (auto date = TRY(parse_special_day(context))) return date;
  if (auto date = TRY(parse_period_boundary(context))) return date;
  if (auto date = TRY(parse_month_first_date(context, word))) return date;
  return parse_relative_day(context, word);
}

Reading<CalcValue> read_date(ParserContext& context) {
  if (const auto* number = context.peek_as<token::Number>()) {
    return read_number(context, number->value);
  }
  if (context.peek_as<token::Word>() != nullptr) return read_word(context);
  if (const auto* date = context.peek_as<token::NumericDate>()) {
    return TRY(parse_numeric_date(context, date->parts));
  }
  return not_mine;
}

}  // namespace

// Parts that make no date are an error rather than `not_mine`, and the position then stays on the
// token.
CalcResult parse_numeric_date(ParserContext& context, const NumericDateParts& parts) {
  const LocaleProfile& locale = context.config().locale;
  const auto date =
      date_from_numeric_parts(locale.date_style, locale.calendar, parts, context.clock());
  if (!date) return error_no_value();
  ++context.position;
  return Date{*date};
}

Reading<CalcValue> evaluate_date_expression(ParserContext& context) {
  std::optional<CalcValue> value = TRY(read_date(context));
  // A quarter such as "Q3" arrives here as a span, not a `Date`, and passes through unmarked.
  if (auto* date = value ? std::get_if<Date>(&*value) : nullptr) {
    set_shown_calendar(context, date->date);
    mark_date_differs_from_today(context, date->date);
  }
  return value;
}

Reading<CalcValue> parse_date_operand(ParserContext& context) {
  std::optional<CalcValue> value = TRY(evaluate_date_expression(context));
  auto* date = value ? std::get_if<Date>(&*value) : nullptr;
  if (date == nullptr) return value;
  // Begun after the date, so that an "at" with no time behind it is given back while the date
  // itself stays read.
  Attempt attempt(context);
  eat_at_sign(context);
  if (const std::optional<std::int64_t> time = parse_time_of_day(context)) {
    attempt.keep();
    ++context.operation_count;
    date->date = time_of_day_on_date(context.time_with_seconds, *time, date->date);
  }
  return value;
}

// A value of another kind counts as nothing read, but the position isn't moved back here; a caller
// that goes on after `not_mine` needs an attempt of its own.
Reading<DateValue> only_date(const Reading<CalcValue>& reading) {
  if (!reading) return std::unexpected(reading.error());
  const auto* date = *reading ? std::get_if<Date>(&**reading) : nullptr;
  if (date == nullptr) return not_mine;
  return date->date;
}

Result<DateValue> expect_date(const Reading<CalcValue>& reading, std::string_view phrase) {
  const std::optional<DateValue> date = TRY(only_date(reading));
  if (!date) return error_unrecognized(phrase);
  return *date;
}

void set_shown_calendar(const ParserContext& context, DateValue& date) {
  date.calendar = date.gregorian_input ? CalendarId::Gregorian : context.config().locale.calendar;
}

void mark_date_differs_from_today(const ParserContext& context, DateValue& date) {
  const CalendarId calendar = context.config().locale.calendar;
  const CivilDate today =
      today_in_value_zone(date, context.clock().now_in_system_zone(), context.clock());
  // Years are compared in the locale's calendar, since its new year need not be 1 January: two
  // days of one Gregorian year can lie in different years there.
  const auto year_of = [calendar](CivilDate day) {
    return calendar_year_at(calendar, epoch_days(day)).number;
  };
  // The flag is only ever raised here; a `full_date` that was set earlier stays.
  if (year_of(date.date) != year_of(today)) date.full_date = true;
}

}  // namespace calculator
