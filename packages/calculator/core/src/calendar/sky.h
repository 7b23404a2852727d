// Sun and moon over a place, as exact as people plan by them: a minute for the sun, a day for the
// moon.
#pragma once

#include <cstdint>
#include <string_view>

#include "calc_error.h"
#include "time/civil.h"
#include "time/time_zone.h"

namespace calculator {

/// Degrees, north and east positive.
struct GeoPoint {
  double latitude = 0;
  double longitude = 0;
};

enum class SolarEvent : std::uint8_t { Sunrise, Sunset };

/// Unix milliseconds of the event on a date of the place's own zone. No value where the sun stays
/// up or down that day.
Result<std::int64_t> solar_event_date(CivilDate date, GeoPoint place, SolarEvent event,
                                      const TimeZone& zone);
/// Seconds between sunrise and sunset, 0 to 86400.
std::int64_t daylight_seconds(CivilDate date, double latitude);

/// The day of the lunar month, 1 to 30, and "Waxing Crescent".
int moon_cycle_day(CivilDate date);
std::string_view moon_phase_name(CivilDate date);

}  // namespace calculator
