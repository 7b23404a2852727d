/*
 * Does arithmetic on Monday to Friday by handling whole weeks at once and walking at most a few
 * days for the rest. The counting functions all build on `weekdays_in_range`, which includes both
 * ends.
 */
#include "calendar/work_days.h"

#include <algorithm>
#include <cstdlib>

namespace calculator {
namespace {

constexpr Weekday kFriday = 5;

}  // namespace

bool is_work_day(CivilDate date) { return weekday_of(date) <= kFriday; }

Result<CivilDate> add_weekdays(CivilDate date, std::int64_t count) {
  constexpr std::int64_t kMost = 7304484;
  // This must precede `std::abs`, which is undefined for INT64_MIN.
  if (count < -kMost || count > kMost) return error_out_of_range();
  if (count == 0) return date;
  const int step = count < 0 ? -1 : 1;
  // Whole weeks first, so that one to five work days remain.
  const std::int64_t weeks = (std::abs(count) - 1) / 5;
  // Dividing `count - 1` leaves at least one step, so the result lands on a work day even from a
  // weekend. Ten days from Wednesday 10 June 2026 are one week, then five steps to the 24th.
  date = TRY(civil_date_add_days(date, step * 7 * weeks));
  for (std::int64_t remaining = std::abs(count) - 5 * weeks; remaining > 0;) {
    date = TRY(civil_date_add_days(date, step));
    remaining -= is_work_day(date);
  }
  return date;
}

std::int64_t weekdays_in_range(CivilDate start, CivilDate end) {
  const std::int64_t days = days_between(start, end) + 1;
  if (days <= 0) return 0;
  std::int64_t count = days / 7 * 5;
  // Friday to Monday is four days: indices 4, 5, 6 and 0, of which two are below 5.
  for (int i = 0; i < days % 7; ++i) count += (weekday_of(start) - 1 + i) % 7 < kFriday;
  return count;
}

std::int64_t workdays_count(CivilDate first, CivilDate second, bool include_later) {
  const auto [earlier, later] = std::minmax(first, second);
  const std::int64_t count =
      weekdays_in_range(earlier, later) - (!include_later && is_work_day(later));
  return second < first ? -count : count;
}

std::int64_t weekdays_left(CivilDate today, CivilDate start, CivilDate end) {
  return weekdays_in_range(std::max(today, start), end);
}

}  // namespace calculator
