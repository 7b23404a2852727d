// "9:00 to 17:30", "now until 6 pm": the time between two ends.
#include "parser/dates/intervals.h"
#include "time/zoned_dates.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// One end of a range: "now", 24:00 or a time of day. Callers hold an Attempt around it, since a
// range can still fail after its first end.
std::optional<TimeRangeEnd> parse_end(ParserContext& context) {
  if (context.eat_word("now")) return TimeRangeEnd{.now = true};
  const auto* clock = context.peek_as<token::ClockTime>();
  // 24:00 is kept as 86400 rather than midnight at the start of the day, so "22:00 to 24:00" is
  // 86400 - 79200 = 7200 seconds.
  if (clock != nullptr && clock->groups == 2 && clock->seconds == kSecondsPerDay) {
    ++context.position;
    return TimeRangeEnd{.seconds = kSecondsPerDay};
  }
  const std::optional<std::int64_t> seconds = parse_time_of_day(context);
  return seconds ? std::optional(TimeRangeEnd{.seconds = *seconds}) : std::nullopt;
}

bool is_long_clock_time(const ParserContext& context) {
  const auto* time = context.peek_as<token::ClockTime>();
  return time != nullptr && time->groups == 3;
}

/// A time range is shown as hours and minutes, but may be asked for in another unit.
CalcValue remember_range(ParserContext& context, std::int64_t seconds) {
  context.edit_notes().remembered_duration =
      RememberedDuration{.seconds = seconds, .unit = {"seconds"_unit}};
  return Timespan{seconds};
}

std::optional<CalcValue> range_with_now(ParserContext& context, TimeRangeEnd start,
                                        TimeRangeEnd end, std::optional<UnitRow> unit) {
  // With "now" at both ends there is no time of day to measure against.
  if (start.now && end.now) return std::nullopt;
  ZonedTime now = context.clock().now_in_system_zone();
  // Cuts the current time to whole seconds before either end is worked out from it.
  now.instant = absl::FromUnixSeconds(absl::ToUnixSeconds(now.instant));
  // "Now" is the fixed end. A range that starts now looks ahead for the other time, and one that
  // ends now looks back, so the end doesn't come before the start.
  const auto other = start.now ? next_time_of_day(end.seconds, now, TimeDirection::Forward)
                               : next_time_of_day(start.seconds, now, TimeDirection::Backward);
  if (!other) return std::nullopt;
  const std::int64_t start_ms = (start.now ? now : *other).unix_millis();
  const std::int64_t end_ms = (start.now ? *other : now).unix_millis();
  note_interval(context, start_ms, end_ms, unit);
  return remember_range(context, (end_ms - start_ms) / 1000);
}

/// With the later time first it is a difference.
bool is_hyphenated_range(std::span<const Token> tokens) {
  if (tokens.size() < 3) return false;
  const auto* start = tokens[0].as<token::ClockTime>();
  const auto* end = tokens[2].as<token::ClockTime>();
  // The start must be strictly earlier: "9:00-17:30" is a range, "17:30-9:00" a subtraction.
  return start != nullptr && end != nullptr && tokens[1].is(Symbol::Minus) && tokens[1].glued &&
         tokens[2].glued && start->groups == 2 && end->groups == 2 && start->seconds < end->seconds;
}

}  // namespace

// Looks ahead for a range written with words and gives the position behind it. The attempt is not
// kept, so the context returns to where it was; the result is taken before that happens.
std::optional<std::uint32_t> scan_time_range(ParserContext& context) {
  const auto range_word_at = [&](std::uint32_t offset) {
    const std::string_view word = context.token_source_text(offset);
    return word == "to" || word == "until" || word == "till";
  };
  // A time of day takes one or two tokens: "noon", "5 pm".
  if (!range_word_at(1) && !range_word_at(2)) return std::nullopt;
  const Attempt attempt(context);
  // Has to be noted before parse_end moves past the first time.
  const bool long_start = is_long_clock_time(context);
  if (!parse_end(context) || !context.eat_any_word({"to", "until", "till"})) return std::nullopt;
  // Two times with seconds are lap times.
  if ((long_start && is_long_clock_time(context)) || !parse_end(context)) return std::nullopt;
  return context.position;
}

bool hyphenated_range_follows(const ParserContext& context) {
  const auto tokens = std::span(context.tokens());
  const std::uint32_t here = context.position;
  // Behind an operator that binds tighter than kTerm the time is an operand of its own, and the
  // minus after it is ordinary.
  if (context.operand_power > kTerm || !is_hyphenated_range(tokens.subspan(here))) return false;
  // A line that adds ranges begins with one: "9:00-12:30 + 13:00-17:30", but not "7:30+7:45-8:00".
  const bool after_sign =
      here > 0 && (tokens[here - 1].is(Symbol::Plus) || tokens[here - 1].is(Symbol::Minus));
  if (!after_sign) return true;
  const auto first = std::ranges::find_if(
      tokens, [](const Token& token) { return token.as<token::ClockTime>() != nullptr; });
  // Behind a sign, the first clock time of the line decides. In "9:00-12:30 + 13:00-17:30" it
  // begins a range, so 13:00 does too; in "7:30+7:45-8:00" a plus follows it, so 7:45 does not.
  return first < tokens.begin() + here && is_hyphenated_range({first, tokens.end()});
}

std::optional<CalcValue> parse_time_range(ParserContext& context, std::optional<UnitRow> unit) {
  Attempt attempt(context);
  const std::optional<TimeRangeEnd> start = parse_end(context);
  if (!start) return std::nullopt;
  // Takes "and" and a minus as well, which scan_time_range does not accept.
  if (!context.eat_any_word({"to", "and", "till", "until"}) && !context.eat(Symbol::Minus)) {
    return std::nullopt;
  }
  const std::optional<TimeRangeEnd> end = parse_end(context);
  if (!end) return std::nullopt;
  auto value = build_time_range_value(context, *start, *end, unit);
  // Kept only once a value exists; for "now until now" the position goes back.
  if (value) attempt.keep();
  return value;
}

std::optional<CalcValue> build_time_range_value(ParserContext& context, TimeRangeEnd start,
                                                TimeRangeEnd end, std::optional<UnitRow> unit) {
  // An end that is "now" has no seconds of its own, so it must be dealt with before the
  // subtraction.
  if (start.now || end.now) return range_with_now(context, start, end, unit);
  std::int64_t seconds = end.seconds - start.seconds;
  // An end earlier than the start lies on the next day: 22:00 to 6:00 is 21600 - 79200 + 86400 =
  // 28800 seconds. Equal times give zero, not a full day.
  if (seconds < 0) seconds += kSecondsPerDay;
  if (const auto today = today_at_time_of_day(context, start.seconds)) {
    if (const auto start_ms = date_value_in_system_zone(*today, context.clock())) {
      // The noted end is the start plus the length, so it falls on the next day when the range
      // passes midnight. If today's date can't be worked out, the note is left out and the
      // duration is still returned.
      note_interval(context, *start_ms, *start_ms + seconds * 1000, unit);
    }
  }
  return remember_range(context, seconds);
}

}  // namespace calculator
