/*
 * Reads the small pieces that longer date forms share: month names, years and quarters. A piece
 * moves `context.position` past itself only when it is accepted, so a caller can try another
 * reading after an empty result. Years are the delicate part, because a short number after a month
 * may just as well begin a time of day; `parse_year` probes for that before it takes the number.
 */
#include "parser/dates/date_parts.h"

#include <charconv>

#include "calendar/calendar_system.h"

namespace calculator {
namespace {

int full_year(int year, CalendarId calendar, const Clock& clock) {
  switch (calendar) {
    case CalendarId::Gregorian:
    case CalendarId::Iso:
      return static_cast<int>(calculator::full_year(year));
    case CalendarId::Japanese:
      return year;  // of the current era
    default:
      // The two digits go into the current century of that calendar: in the year 5785, 86 gives
      // 5700 + 86 = 5786.
      return current_calendar_year(calendar, clock) / 100 * 100 + year;
  }
}

}  // namespace

CivilDate reference_day(const ParserContext& context) {
  return context.reference_date ? *context.reference_date : context.clock().today();
}

std::optional<MonthName> parse_month_words(ParserContext& context) {
  const LocaleProfile& locale = context.config().locale;
  // A space among the signs used in names means that a month may have several words; otherwise one
  // word is enough.
  const bool has_long_names = locale.names.signs.contains(U' ');
  const WordRun words = context.words_ahead(has_long_names ? 3 : 1);
  // The longest run goes first, so that a shorter name can't match the beginning of a longer one
  // and leave its rest unread.
  for (std::uint32_t count = words.count(); count > 0; --count) {
    const std::string_view text = words.first(count);
    if (!parse_month_name(locale, text)) continue;
    context.position += count;
    return MonthName{std::string(text), month_name_calendar(locale, text)};
  }
  return std::nullopt;
}

Reading<int> parse_year(ParserContext& context, CalendarId calendar) {
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  const std::optional<std::int64_t> year = number->value.to_int64();
  if (!year) return error_out_of_range();
  if (!number->value.is_integer()) return not_mine;
  if (*year > 9999) return error_out_of_range();
  const bool is_roc = context.config().locale.calendar == CalendarId::Roc;
  // Roc years are written in full with three digits, so 114 is taken as it is there. In other
  // calendars 100 to 999 is no year, and below 100 the number is a short form in both cases.
  if (*year >= (is_roc ? 100 : 1000)) {
    ++context.position;
    return static_cast<int>(*year);
  }
  if (*year >= 100) return not_mine;
  {
    // In "21 March 9:30" the 9 belongs to the time. The inner block ends the attempt before the
    // position moves on; in the outer scope it would undo that step as well.
    const Attempt attempt(context);
    if (parse_time_of_day(context)) return not_mine;
  }
  ++context.position;
  return full_year(static_cast<int>(*year), calendar, context.clock());
}

std::optional<int> eat_quarter(ParserContext& context) {
  std::string word(context.token_source_text());
  const auto* number = context.peek_as<token::Number>(2);
  const bool plus = word == "q" && context.peek_is(Symbol::Plus, 1) && number != nullptr;
  // "q", "+" and "3" are three tokens; joined into "q3" they go through the same check as the
  // short form.
  if (plus) word += number->value.to_string();
  if (!word.starts_with('q')) return std::nullopt;
  int quarter = 0;
  const char* const text_end = word.data() + word.size();
  const auto [end, error] = std::from_chars(word.data() + 1, text_end, quarter);
  // The digits must reach the end of the word, so "q", "q3x" and "q5" are all turned down.
  if (error != std::errc() || end != text_end || quarter < 1 || quarter > 4) return std::nullopt;
  context.position += plus ? 3 : 1;
  return quarter;
}

bool time_follows_token(ParserContext& context) {
  const Attempt attempt(context);
  ++context.position;
  eat_at_sign(context);
  return parse_time_of_day(context).has_value();
}

}  // namespace calculator
