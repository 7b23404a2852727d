/*
 * Does calendar arithmetic by turning a date into a count of days since 1970 and back with
 * std::chrono. Steps and differences work on that count, and results return through
 * `civil_date_from_epoch_days`, which holds them to the years -9999 to 9999. The functions keep no
 * state.
 */
#include "time/civil.h"

#include <chrono>

namespace calculator {
namespace {

// Does not check the date: a day past the end of its month runs on, so 30 February 2023 counts as
// 2 March. Check input with `is_valid_date` first.
constexpr std::chrono::sys_days sys_day(CivilDate date) {
  return std::chrono::year(date.year) / date.month / date.day;
}

constexpr int day_in_year(std::chrono::sys_days day) {
  const std::chrono::year year = std::chrono::year_month_day(day).year();
  return (day - std::chrono::sys_days(year / 1 / 1)).count() + 1;
}

constexpr std::int64_t kFirstDay = sys_day({-9999, 1, 1}).time_since_epoch().count();
constexpr std::int64_t kLastDay = sys_day({9999, 12, 31}).time_since_epoch().count();

}  // namespace

bool is_valid_date(std::int64_t year, std::int64_t month, std::int64_t day) {
  // The order matters: year and month are known to be in range before they are narrowed to int,
  // and `days_in_month` would answer 31 for a month 13.
  return year >= -9999 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 &&
         day <= days_in_month(static_cast<int>(year), static_cast<int>(month));
}

int days_in_month(int year, int month) {
  if (month == 2) return is_leap_year(year) ? 29 : 28;
  return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

// 1900 is no leap year, 2000 is. It also holds for year 0 and below, since the remainder of a
// negative multiple is 0 too.
bool is_leap_year(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

Weekday weekday_of(CivilDate date) {
  return static_cast<Weekday>(std::chrono::weekday(sys_day(date)).iso_encoding());
}

int day_of_year(CivilDate date) { return day_in_year(sys_day(date)); }

std::int64_t epoch_days(CivilDate date) { return sys_day(date).time_since_epoch().count(); }

std::int64_t days_between(CivilDate from, CivilDate to) {
  return epoch_days(to) - epoch_days(from);
}

Result<CivilDate> civil_date_from_epoch_days(std::int64_t days) {
  // The check comes before the conversion, so the year fits the 16 bits of `CivilDate`.
  if (days < kFirstDay || days > kLastDay) return error_out_of_range();
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(days))};
  return CivilDate{static_cast<std::int16_t>(static_cast<int>(date.year())),
                   static_cast<std::uint8_t>(static_cast<unsigned>(date.month())),
                   static_cast<std::uint8_t>(static_cast<unsigned>(date.day()))};
}

Result<CivilDate> civil_date_add_days(CivilDate date, std::int64_t days) {
  // The longest step that can stay in range, from the first day to the last. Refusing longer ones
  // first keeps the addition below from overflowing.
  constexpr std::int64_t kLongest = kLastDay - kFirstDay;
  if (days < -kLongest || days > kLongest) return error_out_of_range();
  return civil_date_from_epoch_days(epoch_days(date) + days);
}

Result<CivilDate> previous_or_same_weekday(CivilDate date, Weekday weekday) {
  // Adding 7 keeps the remainder from going negative. From a Wednesday (3) back to a Thursday (4):
  // (3 - 4 + 7) % 7 = 6 days.
  return civil_date_add_days(date, -((weekday_of(date) - weekday + 7) % 7));
}

int iso_week_number(CivilDate date) {
  // A week belongs to the year of its Thursday.
  const std::chrono::sys_days thursday = sys_day(date) + std::chrono::days(4 - weekday_of(date));
  return (day_in_year(thursday) - 1) / 7 + 1;
}

}  // namespace calculator
