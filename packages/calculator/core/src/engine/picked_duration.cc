/*
 * Turns a parsed value into a positive number of seconds for the duration picker. Dates count from
 * the present, durations are scaled to seconds, and a value in clock form is either a length or a
 * time of day, depending on whether a leading word was stripped. Whatever fits none of these, and
 * whatever isn't positive in the end, gives the no-value error.
 */
#include "engine/picked_duration.h"

#include "time/zoned_dates.h"

namespace calculator {
namespace {

/// From the present second on.
Decimal seconds_until(std::int64_t millis, const Clock& clock) {
  // The present is cut to its whole second before subtracting. At 10.7 s, an end at 15000 ms gives
  // (15000 − 10000) / 1000 = 5, where the exact 4.3 would be cut to 4 by the integer division.
  return (millis - absl::ToUnixSeconds(clock.now()) * 1000) / 1000;
}

/// "until 17:30": the line must be that time and nothing else.
Result<Decimal> seconds_until_time_of_day(const ParserContext& parsed) {
  const Tokens& tokens = parsed.tokens();
  const auto* time = tokens.size() == 1 ? tokens[0].as<token::ClockTime>() : nullptr;
  if (parsed.operation_count != 0 || time == nullptr || !time->valid_clock) return error_no_value();
  const std::optional<std::int64_t> seconds = time->seconds.to_int64();
  if (!seconds) return error_no_value();
  const ZonedTime now = parsed.clock().now_in_system_zone();
  // Looks forward, so that a time already past today doesn't give a negative duration.
  const ZonedTime next = TRY(next_time_of_day(*seconds, now, TimeDirection::Forward));
  return seconds_until(next.unix_millis(), parsed.clock());
}

Result<Decimal> picked_seconds(const CalcValue& value, const ParserContext& parsed,
                               bool leading_word_stripped) {
  if (const auto* date = std::get_if<Date>(&value)) {
    const Clock& clock = parsed.clock();
    const DateValue end = TRY(with_whole_last_day(date->date));
    return seconds_until(
        TRY(date_value_to_unix_millis_near(end, clock.now_in_system_zone(), true, clock)), clock);
  }
  const auto* span = std::get_if<Timespan>(&value);
  const auto* lap = std::get_if<Laptime>(&value);
  // A bare "17:30" is a length of 63000 seconds; after a stripped word the same text is a time of
  // day to wait for.
  if (lap != nullptr || (span != nullptr && span->clock && span->months == 0)) {
    if (leading_word_stripped) return seconds_until_time_of_day(parsed);
    return lap != nullptr ? lap->seconds : span->seconds;
  }
  // Dates and clock forms are dealt with above, so a stripped word before a plain duration has no
  // meaning here.
  if (leading_word_stripped) return error_no_value();
  if (span != nullptr) return span->seconds;
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    const Unit& unit = unit_at(quantity->unit.row);
    // 2 hours become 2 × 3600 = 7200; units of other types fall through to the error.
    if (unit.type == UnitType::Duration) return checked_multiply(quantity->value, unit.base_value);
  }
  return error_no_value();
}

}  // namespace

CalcResult pick_duration(const CalcValue& value, const ParserContext& parsed,
                         bool leading_word_stripped) {
  const Decimal seconds = TRY(picked_seconds(value, parsed, leading_word_stripped));
  // Turns away zero too, and dates that have already passed.
  if (!seconds.is_positive()) return error_no_value();
  return Timespan{.seconds = seconds};
}

}  // namespace calculator
