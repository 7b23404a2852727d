#include "calendar/sky.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

namespace calculator {
namespace {

constexpr double kDegree = std::numbers::pi / 180;

/// How far the earth turns between noon and sunrise or sunset, as a cosine; beyond -1 and 1 the sun
/// stays up or down. Sunrise is when the sun's upper edge shows through the air that lifts it, with
/// its middle still 90.833 degrees from the zenith.
double cosine_of_half_day(double latitude, double declination) {
  constexpr double kCosineOfZenith = -0.014538080502496963;
  return kCosineOfZenith / (std::cos(latitude) * std::cos(declination)) -
         std::tan(latitude) * std::tan(declination);
}

/// Minutes after midnight UTC, for the sun's place at a time in centuries from 2000. These are the
/// equations of NOAA's solar calculator, after J. Meeus. Nothing on a polar day or night.
std::optional<double> solar_event_minutes(double t, GeoPoint place, SolarEvent event) {
  const double mean_longitude =
      std::fmod(280.46646 + t * (36000.76983 + 0.0003032 * t), 360) * kDegree;
  const double anomaly = (357.52911 + t * (35999.05029 - 0.0001537 * t)) * kDegree;
  const double center = std::sin(anomaly) * (1.914602 - t * (0.004817 + 0.000014 * t)) +
                        std::sin(2 * anomaly) * (0.019993 - 0.000101 * t) +
                        std::sin(3 * anomaly) * 0.000289;
  const double node = (125.04 - 1934.136 * t) * kDegree;
  const double longitude = mean_longitude + (center - 0.00569 - 0.00478 * std::sin(node)) * kDegree;
  const double tilt =
      (23 + (26 + (21.448 - t * (46.815 + t * (0.00059 - 0.001813 * t))) / 60) / 60 +
       0.00256 * std::cos(node)) *
      kDegree;
  const double declination = std::asin(std::sin(tilt) * std::sin(longitude));

  const double eccentricity = 0.016708634 - t * (0.000042037 + 0.0000001267 * t);
  const double y = std::pow(std::tan(tilt / 2), 2);
  const double equation_of_time =
      4 / kDegree *
      (y * std::sin(2 * mean_longitude) - 2 * eccentricity * std::sin(anomaly) +
       4 * eccentricity * y * std::sin(anomaly) * std::cos(2 * mean_longitude) -
       0.5 * y * y * std::sin(4 * mean_longitude) -
       1.25 * eccentricity * eccentricity * std::sin(2 * anomaly));

  const double cosine = cosine_of_half_day(place.latitude * kDegree, declination);
  if (std::abs(cosine) > 1) return std::nullopt;
  const double noon = 720 - 4 * place.longitude - equation_of_time;
  const double half_day = 4 / kDegree * std::acos(cosine);
  return event == SolarEvent::Sunrise ? noon - half_day : noon + half_day;
}

constexpr double kLunarMonth = 29.530588853;
constexpr CivilDate kNewMoon{2000, 1, 6};

/// Days since the last new moon, `offset` days earlier than the date's beginning.
double moon_age(CivilDate date, double offset) {
  const double age =
      std::fmod(static_cast<double>(days_between(kNewMoon, date)) - offset, kLunarMonth);
  return age < 0 ? age + kLunarMonth : age;
}

}  // namespace

Result<std::int64_t> solar_event_date(CivilDate date, GeoPoint place, SolarEvent event,
                                      const TimeZone& zone) {
  const bool on_earth = std::abs(place.latitude) <= 90 && std::abs(place.longitude) <= 180;
  if (!on_earth) return error_out_of_range();
  const std::int64_t midnight = epoch_days(date) * kMillisPerDay;
  if (midnight < kMinUnixMillis || midnight > kMaxUnixMillis) {
    return error_unrecognized("solar event date");
  }
  const auto centuries = [&](double minutes) {
    return (static_cast<double>(epoch_days(date)) + minutes / 1440 - 10957.5) / 36525;
  };
  // The event's own time serves to find the sun's place more exactly.
  const auto roughly = solar_event_minutes(centuries(720), place, event);
  if (!roughly) return error_no_value();
  const auto minutes = solar_event_minutes(centuries(*roughly), place, event);
  if (!minutes) return error_no_value();
  const std::int64_t millis = midnight + std::llround(*minutes * 60) * 1000;

  // Near the date line the day of the place is not that of UTC.
  const CivilDate found = ZonedTime{absl::FromUnixMillis(millis), zone}.date();
  return millis + days_between(found, date) * kMillisPerDay;
}

std::int64_t daylight_seconds(CivilDate date, double latitude) {
  const double angle = 2 * std::numbers::pi / 365 * (day_of_year(date) - 1);
  const double declination = 0.006918 - 0.399912 * std::cos(angle) + 0.070257 * std::sin(angle) -
                             0.006758 * std::cos(2 * angle) + 0.000907 * std::sin(2 * angle) -
                             0.002697 * std::cos(3 * angle) + 0.00148 * std::sin(3 * angle);
  const double cosine = cosine_of_half_day(latitude * kDegree, declination);
  return std::llround(std::acos(std::clamp(cosine, -1.0, 1.0)) / std::numbers::pi * kSecondsPerDay);
}

int moon_cycle_day(CivilDate date) {
  constexpr double kTimeOfNewMoon = 0.2604166667;
  return static_cast<int>(moon_age(date, kTimeOfNewMoon)) + 1;
}

std::string_view moon_phase_name(CivilDate date) {
  constexpr std::array<std::string_view, 8> kPhases = {
      "New Moon",  "Waxing Crescent", "First Quarter", "Waxing Gibbous",
      "Full Moon", "Waning Gibbous",  "Last Quarter",  "Waning Crescent"};
  return kPhases[std::lround(moon_age(date, 0) / kLunarMonth * 8) % 8];
}

}  // namespace calculator
