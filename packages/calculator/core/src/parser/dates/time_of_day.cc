// Times of day: "5pm", "9:30", "noon".
#include <algorithm>

#include "parser/parser.h"
#include "time/zoned_dates.h"

namespace calculator {
namespace {

// Reads a time of day as seconds after midnight and turns such seconds into date values.
// parse_time_of_day tries a clock time, then a number with its half of the day, then a name, and
// notes in the context whether seconds were written. The last two functions take that count: one
// puts it on today or finds its next occurrence, the other puts it on a given date.
constexpr std::int64_t kHalfDay = kSecondsPerDay / 2;

/// Times beyond the end of the day are in its last hour; there is none before its start.
std::optional<TimeOfDay> time_from_seconds(std::int64_t seconds, bool with_seconds) {
  if (seconds < 0) return std::nullopt;
  if (!with_seconds) seconds -= seconds % 60;
  // 24:30 is 88200 seconds and becomes 82800 + 1800, which is 23:30. Times within the day are the
  // smaller operand and stay as they are.
  return time_after_midnight(
      std::min(seconds, kSecondsPerDay - kSecondsPerHour + seconds % kSecondsPerHour));
}

std::optional<std::int64_t> read_clock_time(ParserContext& context, const token::ClockTime& time) {
  if (!time.valid_clock) return std::nullopt;
  ++context.position;
  const auto seconds = static_cast<std::int64_t>(time.seconds.to_int128());
  return eat_half_of_day(context, seconds).value_or(seconds);
}

/// "5 pm".
std::optional<std::int64_t> read_hour(ParserContext& context, const Decimal& hour) {
  if (!hour.is_integer() || hour.is_negative() || hour > 12) return std::nullopt;
  const std::string_view half = context.token_source_text(1);
  // Nothing has been consumed yet, so a plain "5" leaves the position where it was.
  if (half != "am" && half != "pm") return std::nullopt;
  ++context.position;
  return eat_half_of_day(context, static_cast<std::int64_t>(hour.to_int128()) * kSecondsPerHour);
}

std::optional<std::int64_t> read_named_time(ParserContext& context) {
  if (context.eat_word("midnight")) return 0;
  if (context.eat_any_word({"midday", "noon"})) return kHalfDay;
  return std::nullopt;
}

}  // namespace

// The remainder makes 12 the start of its half: 12:30 am is 45000 % 43200 = 1800, and 12:30 pm is
// that plus 43200.
std::optional<std::int64_t> eat_half_of_day(ParserContext& context, std::int64_t seconds) {
  if (context.eat_word("am")) return seconds % kHalfDay;
  if (context.eat_word("pm")) return seconds % kHalfDay + kHalfDay;
  return std::nullopt;
}

std::optional<std::int64_t> parse_time_of_day(ParserContext& context) {
  const auto* clock = context.peek_as<token::ClockTime>();
  const auto* number = context.peek_as<token::Number>();
  const std::optional<std::int64_t> time = clock    ? read_clock_time(context, *clock)
                                           : number ? read_hour(context, number->value)
                                                    : read_named_time(context);
  // A failed reading leaves the flag as it was.
  if (time) context.time_with_seconds = clock != nullptr && clock->groups == 3;
  return time;
}

Result<DateValue> today_at_time_of_day(const ParserContext& context, std::int64_t seconds) {
  const ZonedTime now = context.clock().now_in_system_zone();
  DateValue value{.time_of_day = time_from_seconds(seconds, false),
                  .date = now.date(),
                  .time_if_today = true,
                  .civil_override = CivilOverride::TimePutOnDate,
                  .display = DateDisplay::DateTime};
  if (context.config().picks_dates()) {
    const ZonedTime next = TRY(next_time_of_day(seconds, now, TimeDirection::Forward));
    value.instant_ms = next.unix_millis();
    value.date = next.date();
    // Tells rezone_date_value to search for the occurrence again once a zone is known.
    value.civil_override = CivilOverride::NextOccurrence;
  }
  return value;
}

DateValue time_of_day_on_date(bool with_seconds, std::int64_t seconds, DateValue date) {
  // The instant belonged to the previous time of day.
  date.instant_ms.reset();
  date.time_of_day = time_from_seconds(seconds, with_seconds);
  date.civil_override = CivilOverride::TimePutOnDate;
  date.display = with_seconds ? DateDisplay::DateTimeSeconds : DateDisplay::DateTime;
  return date;
}

}  // namespace calculator
