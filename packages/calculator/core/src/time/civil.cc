#include "time/civil.h"

#include <absl/time/civil_time.h>

namespace calculator {
namespace {

absl::CivilDay civil_day(CivilDate date) { return absl::CivilDay(date.year, date.month, date.day); }

constexpr absl::CivilDay kEpoch(1970, 1, 1);
constexpr std::int64_t kFirstDay = absl::CivilDay(-9999, 1, 1) - kEpoch;
constexpr std::int64_t kLastDay = absl::CivilDay(9999, 12, 31) - kEpoch;

}  // namespace

bool is_valid_date(std::int64_t year, std::int64_t month, std::int64_t day) {
  return year >= -9999 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 &&
         day <= days_in_month(static_cast<int>(year), static_cast<int>(month));
}

int days_in_month(int year, int month) {
  if (month == 2) return is_leap_year(year) ? 29 : 28;
  return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

bool is_leap_year(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

Weekday weekday_of(CivilDate date) {
  return static_cast<Weekday>(absl::GetWeekday(civil_day(date))) + 1;
}

int day_of_year(CivilDate date) { return absl::GetYearDay(civil_day(date)); }

std::int64_t epoch_days(CivilDate date) { return civil_day(date) - kEpoch; }

std::int64_t days_between(CivilDate from, CivilDate to) { return civil_day(to) - civil_day(from); }

Result<CivilDate> civil_date_from_epoch_days(std::int64_t days) {
  if (days < kFirstDay || days > kLastDay) return error_out_of_range();
  const absl::CivilDay day = kEpoch + days;
  return CivilDate{static_cast<std::int16_t>(day.year()), static_cast<std::uint8_t>(day.month()),
                   static_cast<std::uint8_t>(day.day())};
}

Result<CivilDate> civil_date_add_days(CivilDate date, std::int64_t days) {
  constexpr std::int64_t kLongest = kLastDay - kFirstDay;
  if (days < -kLongest || days > kLongest) return error_out_of_range();
  return civil_date_from_epoch_days(epoch_days(date) + days);
}

Result<CivilDate> previous_or_same_weekday(CivilDate date, Weekday weekday) {
  return civil_date_add_days(date, -((weekday_of(date) - weekday + 7) % 7));
}

int iso_week_number(CivilDate date) {
  // A week belongs to the year of its Thursday.
  const absl::CivilDay thursday = civil_day(date) + (4 - weekday_of(date));
  return (absl::GetYearDay(thursday) - 1) / 7 + 1;
}

}  // namespace calculator
