// What lies between two dates, in the units in which people count.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "calc_error.h"
#include "time/date_value.h"
#include "value/calc_value.h"

namespace calculator {

/// A duration as calendar parts: typed as such, or found between two dates.
struct CalendarSpan {
  Decimal total_seconds;
  Decimal remaining_seconds;
  std::int64_t years = 0;
  std::int64_t months = 0;
  std::int64_t days = 0;

  friend bool operator==(const CalendarSpan&, const CalendarSpan&) = default;
};

/// From the start up to the end, which does not count: two days from 1 to 3 May. Parts of a month
/// or year are those of an average one.
Result<Quantity> duration_in_calendar_units(CivilDate start, CivilDate end, UnitRow unit,
                                            CalendarId calendar);
/// Both ends count: three days from 1 to 3 May. Months and years are whole months.
Result<Quantity> calendar_duration_between(CivilDate start, CivilDate end, UnitRow unit,
                                           CalendarId calendar);
/// From now to the midnight that ends a day in the system's zone.
Result<Quantity> remaining_until_end_of(CivilDate day, UnitRow unit, const Clock& clock);

/// Unix milliseconds of two dates. Beside a moment the last day of a period counts whole: "now to
/// end of month".
struct IntervalEnds {
  std::int64_t first = 0;
  std::int64_t second = 0;
};
Result<IntervalEnds> interval_ends(const DateValue& first, const DateValue& second,
                                   const Clock& clock);

/// Whole months, and the days that remain after them.
struct MonthsAndDays {
  std::int64_t months = 0;
  std::int64_t days = 0;
};
Result<MonthsAndDays> months_and_days_between(CivilDate start, CivilDate end, CalendarId calendar);

/// The time between two dates in either order, as months, days and seconds. Months are counted in
/// the calendar of the two, or in `default_calendar` where they differ. Nothing when a date has no
/// instant, or when one is a time of today alone.
std::optional<CalendarSpan> calendar_difference(const DateValue& first, const DateValue& second,
                                                CalendarId default_calendar, const Clock& clock);

/// The two ends of a range. A year that was left out changes so that the first date comes first.
/// "Friday" or "next friday" as the second is the one that follows the first, and "friday" as the
/// first the last one before the second.
Result<std::pair<DateValue, DateValue>> order_date_range(const DateValue& first,
                                                         const DateValue& second);

}  // namespace calculator
