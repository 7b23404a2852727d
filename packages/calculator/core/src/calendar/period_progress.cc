/*
 * Turns the present time into the share of a period that has passed, adding the part of today to
 * the whole days before it. The clock is read once, so date and time belong together.
 */
#include "calendar/period_progress.h"

#include "calendar/calendar_system.h"

namespace calculator {

Result<double> period_elapsed_fraction(std::string_view period, Weekday first_weekday,
                                       CalendarId calendar, const Clock& clock) {
  const ZonedTime now = clock.now_in_system_zone();
  const TimeOfDay time = now.time_of_day();
  const double today =
      (static_cast<double>(time.seconds_after_midnight()) + time.nanosecond / 1e9) / kSecondsPerDay;
  if (period == "day") return today;
  // Adding 7 keeps the remainder from going negative. On Wednesday at noon with Sunday first, (3 -
  // 7 + 7) % 7 is 3, and 3.5 / 7 gives 0.5.
  if (period == "week") return ((weekday_of(now.date()) - first_weekday + 7) % 7 + today) / 7;
  const CalendarDate date = to_calendar_date(now.date(), calendar);
  if (period == "month") return (date.day - 1 + today) / date.days_in_month;
  if (period == "year") return (date.day_of_year - 1 + today) / date.days_in_year;
  return error_unrecognized("percentage");
}

}  // namespace calculator
