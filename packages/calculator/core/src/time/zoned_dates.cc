/*
 * Finds when a clock next or last shows a time of day, and carries dates between zones by way of
 * the instant they stand for. Local readings are resolved to an earlier and a later candidate,
 * which matter when a time comes twice. Failures of the steps in between are passed on by TRY.
 */
#include "time/zoned_dates.h"

namespace calculator {
Result<ZonedTime> next_time_of_day(std::int64_t seconds_after_midnight, const ZonedTime& reference,
                                   TimeDirection direction) {
  if (seconds_after_midnight < 0 || seconds_after_midnight >= kSecondsPerDay) {
    return error_unrecognized("time");
  }
  const TimeOfDay time = time_after_midnight(seconds_after_midnight);
  const absl::Time now = reference.instant;
  const auto [earlier, later] = TRY(local_time_candidates(reference.date(), time, reference.zone));
  if (direction == TimeDirection::Forward) {
    // Strictly after the reference, so asking for 09:00 at 09:00 gives tomorrow. The earlier
    // candidate is tried first because it is the nearer one; if it has passed, a repeated time can
    // still come again today.
    if (earlier > now) return ZonedTime{earlier, reference.zone};
    if (later > now) return ZonedTime{later, reference.zone};
    const CivilDate tomorrow = TRY(civil_date_add_days(reference.date(), 1));
    const LocalInstants next = TRY(local_time_candidates(tomorrow, time, reference.zone));
    return ZonedTime{next.earlier, reference.zone};
  }
  // Backward includes the reference itself and mirrors the order, since the later candidate is now
  // the nearer one.
  if (later <= now) return ZonedTime{later, reference.zone};
  if (earlier <= now) return ZonedTime{earlier, reference.zone};
  const CivilDate yesterday = TRY(civil_date_add_days(reference.date(), -1));
  const LocalInstants previous = TRY(local_time_candidates(yesterday, time, reference.zone));
  return ZonedTime{previous.later, reference.zone};
}

Result<DateValue> date_value_from_millis_in_zone(std::int64_t millis, const ZoneSpec& zone,
                                                 const Clock& clock) {
  const TimeZone time_zone = TRY(time_zone_from_spec(zone, clock));
  const ZonedTime time = TRY(zoned_time_from_unix_millis(millis, time_zone));
  return DateValue{.instant_ms = millis,
                   .zone = zone,
                   .time_of_day = time.time_of_day(),
                   .date = time.date(),
                   .time_if_today = true,
                   .display = DateDisplay::DateTime};
}

Result<DateValue> date_in_zone(CivilDate date, TimeOfDay time, const ZoneSpec& source,
                               const std::optional<ZoneSpec>& target, const Clock& clock) {
  const DateValue written{.zone = source, .time_of_day = time, .date = date};
  // 20:00 in Berlin on 10 June 2026 is 18:00 UTC, which Tokyo shows as 03:00 on 11 June.
  const std::int64_t millis = TRY(date_value_in_system_zone(written, clock));
  return date_value_from_millis_in_zone(millis, target.value_or(ZoneSpec::system()), clock);
}

}  // namespace calculator
