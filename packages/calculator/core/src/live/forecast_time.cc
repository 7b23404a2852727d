/*
 * Finds the entry of an hourly forecast that belongs to a number of hours from now. The present is
 * taken in the place's zone and set back to the start of its local hour, and the first entry at or
 * after the wanted time is chosen. Instants are compared, so the texts may use another offset than
 * the place.
 */
#include "live/forecast_time.h"

#include <algorithm>

#include "text/ascii.h"

namespace calculator {
namespace {

/// Local time goes back to the last whole hour. Where clocks show that hour twice it is the one
/// with the present offset.
absl::Time start_of_hour(const ZonedTime& now) {
  const TimeOfDay time = now.time_of_day();
  // Local minutes are taken off, not those of UTC: at 14:45 with offset +05:30 the hour began at
  // 14:00, whereas a whole UTC hour would give 14:30.
  const absl::Time same_offset = now.instant - absl::Minutes(time.minute) -
                                 absl::Seconds(time.second) - absl::Nanoseconds(time.nanosecond);
  const auto candidates = local_time_candidates(now.date(), {.hour = time.hour}, now.zone);
  if (!candidates || candidates->later == same_offset) return same_offset;
  return candidates->earlier;
}

}  // namespace

std::optional<absl::Time> parse_timestamp(const std::string& text) {
  // "infinite-future" would pass as well.
  if (text.empty() || !is_ascii_digit(text.front())) return std::nullopt;
  absl::Time instant;
  // Both formats demand an offset or "Z", so a bare local time is refused.
  for (const char* format : {"%E4Y-%m-%d%ET%H:%M:%E*S%Ez", "%E4Y-%m-%d%ET%H:%M%Ez"}) {
    if (absl::ParseTime(format, text, &instant, nullptr)) return instant;
  }
  return std::nullopt;
}

ZonedTime now_at_place(const WeatherData& weather, const Clock& clock) {
  if (weather.time_zone) {
    // An unknown zone name is treated like a missing one.
    if (auto zone = TimeZone::named(*weather.time_zone)) return {clock.now(), *std::move(zone)};
  }
  return clock.now_in_system_zone();
}

std::optional<std::size_t> forecast_hour_index(const WeatherData& weather, const ZonedTime& now,
                                               std::uint32_t hours_ahead) {
  if (!weather.hourly_times) return std::nullopt;
  const absl::Time wanted = start_of_hour(now) + absl::Hours(hours_ahead);
  const TextList& times = *weather.hourly_times;
  // Taking the first match relies on ascending times. Unreadable texts are skipped but still
  // counted, so the index fits the list as it came.
  const auto hour = std::ranges::find_if(times, [&](const std::string& text) {
    const std::optional<absl::Time> time = parse_timestamp(text);
    return time && *time >= wanted;
  });
  if (hour == times.end()) return std::nullopt;
  return hour - times.begin();
}

std::size_t current_forecast_hour(const WeatherData& weather, const ZonedTime& now) {
  // 0 is also the answer without any list, so it doesn't prove that an entry exists.
  return forecast_hour_index(weather, now, 0).value_or(0);
}

}  // namespace calculator
