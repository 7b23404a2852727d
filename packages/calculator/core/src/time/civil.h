// Dates and times of day as a calendar and a clock show them.
#pragma once

#include <compare>
#include <cstdint>

#include "calc_error.h"

namespace calculator {

/// A date of the proleptic Gregorian calendar, years -9999 to 9999.
struct CivilDate {
  std::int16_t year = 1970;
  std::uint8_t month = 1;
  std::uint8_t day = 1;

  friend auto operator<=>(const CivilDate&, const CivilDate&) = default;
};

struct TimeOfDay {
  std::uint8_t hour = 0;
  std::uint8_t minute = 0;
  std::uint8_t second = 0;
  std::uint32_t nanosecond = 0;

  std::int64_t seconds_after_midnight() const { return hour * 3600 + minute * 60 + second; }
  friend auto operator<=>(const TimeOfDay&, const TimeOfDay&) = default;
};

inline constexpr std::int64_t kSecondsPerHour = 3600;
inline constexpr std::int64_t kSecondsPerDay = 86400;
inline constexpr std::int64_t kMillisPerDay = 1000 * kSecondsPerDay;

/// Division that rounds down also below zero, and the remainder that it leaves.
constexpr std::int64_t floor_divide(std::int64_t dividend, std::int64_t divisor) {
  return dividend / divisor - (dividend % divisor < 0);
}
constexpr std::int64_t modulo(std::int64_t dividend, std::int64_t divisor) {
  return dividend - floor_divide(dividend, divisor) * divisor;
}

/// Less than a day.
constexpr TimeOfDay time_after_midnight(std::int64_t seconds) {
  return {static_cast<std::uint8_t>(seconds / kSecondsPerHour),
          static_cast<std::uint8_t>(seconds / 60 % 60), static_cast<std::uint8_t>(seconds % 60)};
}

/// Monday 1 to Sunday 7.
using Weekday = int;

bool is_valid_date(std::int64_t year, std::int64_t month, std::int64_t day);
int days_in_month(int year, int month);
bool is_leap_year(int year);
Weekday weekday_of(CivilDate date);
int day_of_year(CivilDate date);
/// Days from `from` to `to`, negative when `to` is the earlier one.
std::int64_t days_between(CivilDate from, CivilDate to);
/// Days since 1 January 1970.
std::int64_t epoch_days(CivilDate date);
/// Out of range beyond the years -9999 to 9999.
Result<CivilDate> civil_date_from_epoch_days(std::int64_t days);
Result<CivilDate> civil_date_add_days(CivilDate date, std::int64_t days);
Result<CivilDate> previous_or_same_weekday(CivilDate date, Weekday weekday);
/// The week of the ISO 8601 calendar, 1 to 53.
int iso_week_number(CivilDate date);

}  // namespace calculator
