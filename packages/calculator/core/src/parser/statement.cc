// A whole line: sentences that must be recognised before an expression is read, in their order.
#include "parser/parser.h"

namespace calculator {
namespace {

constexpr std::int64_t kHalfDay = kSecondsPerDay / 2;

/// A time on a twelve-hour clock.
struct HalfDayTime {
  // Without a mark this is the time as written: 9 is 32400 and 12 is 43200.
  std::int64_t seconds = 0;
  bool marked = false;  // with "am" or "pm"
};

// Consumes a time and its optional mark. When it returns nothing, the position has not moved.
std::optional<HalfDayTime> take_half_day_time(ParserContext& context) {
  HalfDayTime time;
  if (const auto* number = context.peek_as<token::Number>()) {
    const Decimal& hour = number->value;
    if (!hour.is_integer() || hour < 1 || hour > 12) return std::nullopt;
    time.seconds = *hour.to_int64() * kSecondsPerHour;
  } else if (const auto* clock = context.peek_as<token::ClockTime>()) {
    if (clock->groups != 2 || clock->has_fraction) return std::nullopt;
    // Accepts 1:00 up to 12:59, that is 3600 up to but not including 46800 seconds.
    if (clock->seconds < kSecondsPerHour || clock->seconds >= kSecondsPerHour + kHalfDay)
      return std::nullopt;
    time.seconds = *clock->seconds.to_int64();
  } else {
    return std::nullopt;
  }
  ++context.position;
  if (const auto marked = eat_half_of_day(context, time.seconds)) time = {*marked, true};
  return time;
}

/// "9 - 5 pm": the way from one time to the other on a clock's face.
std::optional<CalcValue> parse_clock_interval(ParserContext& context) {
  // The minus must be the second token, so a first time with its own mark, as in "9 am - 5 pm", is
  // not read here.
  if (!context.peek_is(Symbol::Minus, 1)) return std::nullopt;
  Attempt attempt(context);
  const auto first = take_half_day_time(context);
  if (!first || !context.eat(Symbol::Minus)) return std::nullopt;
  const auto second = take_half_day_time(context);
  // Without the mark "9 - 5" is plain subtraction, and with more text behind it the line is
  // something else.
  if (!second || !second->marked || !context.at_end()) return std::nullopt;
  ++context.operation_count;
  // For "9 - 5 pm": 61200 - 32400 + 43200 = 72000, and the remainder is 28800, eight hours. Adding
  // half a day keeps the sum from going negative when the second time is the smaller one.
  const std::int64_t seconds = (second->seconds - first->seconds % kHalfDay + kHalfDay) % kHalfDay;
  return attempt.keep(Timespan{seconds == 0 ? kHalfDay : seconds});
}

Reading<CalcValue> parse_sentence(ParserContext& context) {
  if (auto value = TRY(parse_inflation_phrase(context))) return value;
  if (auto value = TRY(parse_substance_phrase(context))) return value;
  return try_phrase_rules(context);
}

}  // namespace

// Phrases get the line before the expression parser does. A line without words skips the clock
// interval and the sentences, which need them.
CalcResult parse_statement(ParserContext& context) {
  if (auto date = parse_picked_month_day(context)) return *std::move(date);
  if (!context.has_words()) return parse_expression_bp(context, kWholeExpression);
  if (auto span = parse_clock_interval(context)) return *std::move(span);
  if (auto value = TRY(parse_sentence(context))) {
    return continue_after_rule_value(context,
                                     apply_trailing_conversions(context, *std::move(value)));
  }
  return parse_expression_bp(context, kWholeExpression);
}

}  // namespace calculator
