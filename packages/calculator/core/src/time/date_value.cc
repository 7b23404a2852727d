/*
 * Turns dates and times as written into Unix milliseconds and back. On the way there an exact
 * instant usually wins; otherwise the zone is resolved, its offsets give two candidate instants,
 * and one is picked. On the way back the range is checked before civil fields are read. Failures
 * travel as `Result`, which `TRY` passes on to the caller.
 */
#include "time/date_value.h"

#include <fmt/compile.h>

namespace calculator {
namespace {

constexpr TimeOfDay kMidnight;

// The offset is what local time is ahead of UTC, so it is subtracted: midnight of 10 June 2026 at
// +7200 is 1781049600 - 7200 = 1781042400 seconds. A valid date can still fall outside the range
// of instants.
Result<absl::Time> instant_with_offset(CivilDate date, TimeOfDay time, int offset) {
  const std::int64_t seconds =
      epoch_days(date) * kSecondsPerDay + time.seconds_after_midnight() - offset;
  if (seconds < kMinUnixMillis / 1000 || seconds > kMaxUnixMillis / 1000) {
    return error_out_of_range();
  }
  return absl::FromUnixSeconds(seconds) + absl::Nanoseconds(time.nanosecond);
}

// The zone stays at its default because Unix milliseconds do not depend on it.
std::int64_t unix_millis(absl::Time instant) { return ZonedTime{instant, {}}.unix_millis(); }

}  // namespace

Result<TimeZone> time_zone_from_spec(const ZoneSpec& spec, const Clock& clock) {
  switch (spec.kind) {
    case ZoneSpec::Kind::Named:
      if (auto zone = TimeZone::named(spec.name)) return *std::move(zone);
      return error_unrecognized("timezone");
    case ZoneSpec::Kind::FixedOffset:
      // The limit itself is allowed. The range of instants relies on it, see
      // `zoned_time_from_unix_millis`.
      if (spec.offset_seconds < -kMaxZoneOffset || spec.offset_seconds > kMaxZoneOffset) {
        return error_out_of_range();
      }
      return TimeZone::fixed(spec.offset_seconds);
    case ZoneSpec::Kind::System:
      return clock.system_zone();
  }
  // Each kind returns above. A new kind needs its own case, since reaching this is undefined
  // behaviour.
  std::unreachable();
}

Result<DateValue> with_whole_last_day(DateValue value) {
  // A period to 30 June runs until 1 July 0:00, but a written time is already exact. `ends_period`
  // stays set, so a second call would add another day. The last day of year 9999 gives an error.
  if (value.ends_period && !value.has_time()) value.date = TRY(civil_date_add_days(value.date, 1));
  return value;
}

Result<std::int64_t> date_value_to_unix_millis(const DateValue& value, const TimeZone& default_zone,
                                               const Clock& clock) {
  // The exact instant comes before zone and civil fields, which are then not even checked.
  if (value.instant_ms) return *value.instant_ms;
  const TimeZone zone = value.zone ? TRY(time_zone_from_spec(*value.zone, clock)) : default_zone;
  const auto candidates =
      local_time_candidates(value.date, value.time_of_day.value_or(kMidnight), zone);
  // The cause is replaced: a date out of range is reported here as an unrecognized date.
  if (!candidates) return error_unrecognized("date");
  // Without a reference a repeated hour means its first pass: 1:30 on 1 November 2026 in New York
  // is 5:30 UTC, not 6:30.
  return unix_millis(candidates->earlier);
}

Result<std::int64_t> date_value_in_system_zone(const DateValue& value, const Clock& clock) {
  return date_value_to_unix_millis(value, clock.system_zone(), clock);
}

Result<std::int64_t> date_value_to_unix_millis_near(const DateValue& value,
                                                    const ZonedTime& reference,
                                                    bool prefer_earlier_if_ahead,
                                                    const Clock& clock) {
  // Decided by `display`, not by whether `time_of_day` is filled. The value of `now_in_zone` also
  // comes this way, and keeps its instant as it is `AsWritten`.
  if (!value.has_time()) {
    if (value.civil_override == CivilOverride::AsWritten && value.instant_ms) {
      return *value.instant_ms;
    }
    DateValue start_of_day = value;
    // Both must go: a remaining instant would be returned as it is, and a remaining time would be
    // used in place of midnight.
    start_of_day.instant_ms.reset();
    start_of_day.time_of_day.reset();
    return date_value_to_unix_millis(start_of_day, reference.zone, clock);
  }
  if (value.instant_ms) return *value.instant_ms;
  const TimeZone zone = value.zone ? TRY(time_zone_from_spec(*value.zone, clock)) : reference.zone;
  const LocalInstants candidates =
      TRY(local_time_candidates(value.date, value.time_of_day.value_or(kMidnight), zone));
  // The flag moves the switch to the later instant. With candidates at 5:30 and 6:30 UTC and a
  // reference at 6:00, true gives 6:30, because 5:30 has passed, and false gives 5:30, because
  // 6:30 has not come. Equal candidates make the choice irrelevant.
  const absl::Time limit = prefer_earlier_if_ahead ? candidates.earlier : candidates.later;
  return unix_millis(reference.instant < limit ? candidates.earlier : candidates.later);
}

Result<LocalInstants> local_time_candidates(CivilDate date, TimeOfDay time, const TimeZone& zone) {
  // Two offsets let one local time stand for two instants. At -4 and -5 hours, 1:30 becomes 5:30
  // and 6:30 UTC. If either is out of range, the whole call fails.
  const LocalOffsets offsets = zone.offsets_of(date, time);
  const absl::Time earlier = TRY(instant_with_offset(date, time, offsets.earlier));
  const absl::Time later = TRY(instant_with_offset(date, time, offsets.later));
  return LocalInstants{earlier, later};
}

Result<ZonedTime> zoned_time_from_unix_millis(std::int64_t millis, const TimeZone& zone) {
  // The limits lie inside the years -9999 to 9999 by the largest zone offset: the last instant, 30
  // December 9999 22:00 UTC, plus 93599 seconds is 31 December 23:59:59. So the local date still
  // fits a `CivilDate`.
  if (millis < kMinUnixMillis || millis > kMaxUnixMillis) return error_out_of_range();
  return ZonedTime{absl::FromUnixMillis(millis), zone};
}

Result<DateValue> date_value_from_unix_millis(std::int64_t millis, DateDisplay display,
                                              const Clock& clock) {
  const ZonedTime time = TRY(zoned_time_from_unix_millis(millis, clock.system_zone()));
  // The instant is kept beside the civil fields, so converting back is exact. No zone is set,
  // though the fields were read in the clock's zone.
  return DateValue{.instant_ms = millis,
                   .time_of_day = time.time_of_day(),
                   .date = time.date(),
                   .display = display};
}

std::string format_unix_millis_iso(std::int64_t millis) {
  const auto time = zoned_time_from_unix_millis(millis, TimeZone());
  if (!time) return {};
  const CivilDate date = time->date();
  const TimeOfDay of_day = time->time_of_day();
  return fmt::format(FMT_COMPILE("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:03}Z"), date.year,
                     date.month, date.day, of_day.hour, of_day.minute, of_day.second,
                     of_day.nanosecond / 1'000'000);
}

Result<DateValue> now_in_zone(const ZoneSpec& spec, const Clock& clock) {
  const TimeZone zone = TRY(time_zone_from_spec(spec, clock));
  // The clock is read once, so instant, time and date belong to the same moment even around
  // midnight.
  const ZonedTime now{clock.now(), zone};
  return DateValue{.instant_ms = now.unix_millis(),
                   .zone = spec,
                   .time_of_day = now.time_of_day(),
                   .date = now.date(),
                   .time_if_today = true};
}

CivilDate today_in_value_zone(const DateValue& value, const ZonedTime& now, const Clock& clock) {
  if (value.zone) {
    // A zone that cannot be resolved is no error here; the date in the zone of `now` serves
    // instead.
    if (auto zone = time_zone_from_spec(*value.zone, clock)) {
      return ZonedTime{now.instant, *std::move(zone)}.date();
    }
  }
  return now.date();
}

}  // namespace calculator
