/*
 * Measures the time between two dates as a count of one unit, as months with days and seconds, or
 * as Unix milliseconds, and puts the ends of a range in order. Calendar counts step whole months
 * or years from the start, then measure what is left from the date reached. The count that
 * includes the last day moves the end one day on and mostly reuses the one that does not.
 * Functions that need the present or the system's zone take it from the `Clock` passed in, and
 * failures travel up through `TRY`.
 */
#include "calendar/date_difference.h"

#include <algorithm>
#include <cstdlib>

#include "calendar/calendar_system.h"
#include "calendar/work_days.h"
#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

Quantity count_of(const Decimal& value, UnitRow unit) { return {value, {.row = unit}}; }

/// A count with the days left over as a part of an average month or year.
Result<Quantity> with_part(std::int64_t count, std::int64_t days, UnitRow unit) {
  // From 1 January to 31 December 2024, eleven months reach 1 December and 30 days are left.
  // Divided by the seconds of an average month they add about 0.9856.
  const Decimal part = TRY(checked_divide(days * kSecondsPerDay, unit_at(unit).base_value));
  return count_of(TRY(checked_add(count, part)), unit);
}

Decimal seconds_from_millis(std::int64_t millis) {
  // The sign is passed apart from the magnitude, and the 3 sets three decimal places: -1500
  // becomes -1.5.
  return Decimal::from_parts(static_cast<uint128>(std::abs(millis)), 3, millis < 0).normalized();
}

/// Milliseconds since 1970 of what a clock shows, as if it stood in UTC.
std::int64_t local_millis(CivilDate date, TimeOfDay time) {
  return epoch_days(date) * kMillisPerDay + time.seconds_after_midnight() * 1000 +
         time.nanosecond / 1'000'000;
}

}  // namespace

Result<MonthsAndDays> months_and_days_between(CivilDate start, CivilDate end, CalendarId calendar) {
  const std::int64_t months = calendar_months_between(start, end, calendar);
  // The days are counted from the date that the months lead to, not from the start. 31 January
  // 2026 plus one month reaches 28 February, which leaves one day to 1 March.
  const CivilDate reached = TRY(add_calendar_years_months(start, calendar, 0, months));
  return MonthsAndDays{months, days_between(reached, end)};
}

Result<Quantity> duration_in_calendar_units(CivilDate start, CivilDate end, UnitRow unit,
                                            CalendarId calendar) {
  // Negative when the end comes first, and the units derived from it keep that sign.
  const std::int64_t days = days_between(start, end);
  switch (unit) {
    case "days"_unit:
      return count_of(days, unit);
    case "hours"_unit:
      // Calendar days of 24 hours, whatever the clocks of a zone do in between.
      return count_of(days * 24, unit);
    case "weeks"_unit:
      return count_of(TRY(checked_divide(days, 7)), unit);
    case "weekdays"_unit:
      return count_of(workdays_count(start, end), unit);
    case "months"_unit: {
      const MonthsAndDays between = TRY(months_and_days_between(start, end, calendar));
      return with_part(between.months, between.days, unit);
    }
    case "years"_unit: {
      const std::int64_t years = calendar_years_between(start, end, calendar);
      const CivilDate reached = TRY(add_calendar_years_months(start, calendar, years, 0));
      return with_part(years, days_between(reached, end), unit);
    }
    default:
      return error_unrecognized(unit_at(unit).identifier);
  }
}

Result<Quantity> calendar_duration_between(CivilDate start, CivilDate end, UnitRow unit,
                                           CalendarId calendar) {
  // Handled before the end is moved, because this count takes in both ends by itself.
  if (unit == "weekdays"_unit) return count_of(weekdays_in_range(start, end), unit);
  // Fails when the end is the last date supported, as with 31 December 9999, even if the start is
  // valid.
  const CivilDate after_end = TRY(civil_date_add_days(end, 1));
  if (unit != "months"_unit && unit != "years"_unit) {
    return duration_in_calendar_units(start, after_end, unit, calendar);
  }
  const std::int64_t months = calendar_months_between(start, after_end, calendar);
  if (unit == "months"_unit) return count_of(months, unit);
  // Years come from whole months, so 1 January 2024 to 30 June 2025 is 18 months, or 1.5 years.
  // Days beyond the last whole month are dropped.
  return count_of(TRY(checked_divide(months, 12)), unit);
}

Result<Quantity> remaining_until_end_of(CivilDate day, UnitRow unit, const Clock& clock) {
  const ZonedTime now = clock.now_in_system_zone();
  const CivilDate next = TRY(civil_date_add_days(day, 1));
  // Midnight is resolved in the zone, so that a day on which clocks change gives 23 or 25 hours
  // instead of 24.
  const std::int64_t midnight =
      TRY(date_value_to_unix_millis(DateValue{.date = next}, now.zone, clock));
  const Decimal seconds = seconds_from_millis(midnight - now.unix_millis());
  return count_of(TRY(checked_divide(seconds, unit_at(unit).base_value)), unit);
}

Result<IntervalEnds> interval_ends(const DateValue& first, const DateValue& second,
                                   const Clock& clock) {
  const bool exact = first.is_moment() || second.is_moment();
  // Takes its date by value, as it clears the time of day of a date that is no moment. The
  // caller's date stays as it was.
  const auto instant = [&](DateValue date) -> Result<std::int64_t> {
    if (!date.is_moment()) date.time_of_day.reset();
    return date_value_in_system_zone(exact ? TRY(with_whole_last_day(date)) : date, clock);
  };
  return IntervalEnds{TRY(instant(first)), TRY(instant(second))};
}

std::optional<CalendarSpan> calendar_difference(const DateValue& first, const DateValue& second,
                                                CalendarId default_calendar, const Clock& clock) {
  if (first.time_if_today || second.time_if_today) return std::nullopt;
  const auto ends = interval_ends(first, second, clock);
  if (!ends) return std::nullopt;
  // `std::minmax` returns references here, so `from` and `to` refer into `ends`, which must
  // outlive them.
  const auto [from, to] = std::minmax(ends->first, ends->second);
  const auto start = zoned_time_from_unix_millis(from, clock.system_zone());
  const auto end = zoned_time_from_unix_millis(to, clock.system_zone());
  if (!start || !end) return std::nullopt;

  const CalendarId calendar = first.calendar == second.calendar ? first.calendar : default_calendar;
  // The parts are measured on local clock readings, so a day shortened or lengthened by a clock
  // change still counts as one day.
  const std::int64_t end_local = local_millis(end->date(), end->time_of_day());
  const auto rest_after = [&](std::int64_t months) -> Result<std::int64_t> {
    const CivilDate reached = TRY(add_calendar_years_months(start->date(), calendar, 0, months));
    return end_local - local_millis(reached, start->time_of_day());
  };
  std::int64_t months =
      std::max<std::int64_t>(calendar_months_between(start->date(), end->date(), calendar), 0);
  // From 1 May 9:00 to 1 June 8:00 one month overshoots by an hour. The count then goes back to
  // zero and the rest becomes 30 days and 23 hours.
  auto rest = rest_after(months);
  // The day of the last month can be reached without the time on it.
  if (months > 0 && rest && *rest < 0) rest = rest_after(--months);
  if (!rest) return std::nullopt;

  const bool only_dates = !first.has_time() && !second.has_time();
  // Without a whole month, times keep everything in the remaining seconds and `days` stays 0.
  const std::int64_t days = months > 0 || only_dates ? *rest / kMillisPerDay : 0;
  // Dates alone count calendar days of 86400 seconds, while times use the real time elapsed
  // between the instants.
  const Decimal total =
      only_dates ? Decimal(std::abs(days_between(first.date, second.date)) * kSecondsPerDay)
                 : seconds_from_millis(to - from);
  return CalendarSpan{.total_seconds = total,
                      .remaining_seconds = seconds_from_millis(*rest - days * kMillisPerDay),
                      .months = months,
                      .days = days};
}

Result<std::pair<DateValue, DateValue>> order_date_range(const DateValue& first,
                                                         const DateValue& second) {
  if (second.coming_weekday && second.date < first.date) {
    DateValue following = second;
    // Looks back from a week after the first date, so the result is at most seven days later. With
    // Monday 15 June and a Friday, it starts at 22 June and finds 19 June.
    following.date = TRY(
        previous_or_same_weekday(TRY(civil_date_add_days(first.date, 7)), weekday_of(second.date)));
    return std::pair(first, following);
  }
  // Years that may only be rolled forward count as written here.
  if (second.inferred_year == false) {
    return std::pair(first, TRY(roll_inferred_year_forward(second, first.date)));
  }
  if (first.weekday_only && second.date < first.date) {
    // If the first time is later in the day than the second, the second's own day would still put
    // the first behind it. The search then begins a day earlier.
    const bool later_that_day = first.is_moment() && first.time_of_day > second.time_of_day;
    const CivilDate latest = TRY(civil_date_add_days(second.date, later_that_day ? -1 : 0));
    DateValue previous = first;
    // The stored instant belongs to the old date and would contradict the new one.
    previous.instant_ms.reset();
    previous.date = TRY(previous_or_same_weekday(latest, weekday_of(first.date)));
    return std::pair(previous, second);
  }
  return std::pair(TRY(roll_inferred_year_back(first, second.date)), second);
}

}  // namespace calculator
