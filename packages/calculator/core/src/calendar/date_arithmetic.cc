/*
 * Moves dates by durations along two paths: calendar units change the civil date and keep the time
 * of day, while clock units and leftover fractions are added to the instant in milliseconds. The
 * three functions that add to a `DateValue` end in `finish_move`, which needs the untouched start
 * value to restore an exact instant and to settle what is shown. `date_after_duration` begins at a
 * zoned time instead and shares only the lower helpers. Errors of range or unit are passed up
 * through `TRY`.
 */
#include "calendar/date_arithmetic.h"

#include <algorithm>
#include <iterator>

#include "calendar/calendar_system.h"
#include "calendar/work_days.h"
#include "time/zoned_dates.h"
#include "units/catalog.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

using enum CalendarUnit::Step;
// The number is how many steps one unit takes, so 2 fortnights are 28 days. A unit in neither this
// table nor `kClockUnits` is refused by `add_amount`.
constexpr CalendarUnit kCalendarUnits[] = {
    {"days"_unit, Day},         {"weeks"_unit, Day, 7},        {"fortnights"_unit, Day, 14},
    {"weekdays"_unit, WorkDay}, {"months"_unit, Month},        {"years"_unit, Year},
    {"decades"_unit, Year, 10}, {"centuries"_unit, Year, 100}, {"millennia"_unit, Year, 1000},
};

// Listed by name, as a test for less than a day would also let in units such as work hours.
constexpr UnitRow kClockUnits[] = {"hours"_unit, "minutes"_unit, "seconds"_unit,
                                   "milliseconds"_unit};

Result<CivilDate> move_date(CivilDate date, CalendarId calendar, const CalendarUnit& unit,
                            std::int64_t count) {
  // More than all days that there are; products stay small.
  constexpr std::int64_t kMost = 7'500'000;
  // Must come before the multiplication: 7,500,000 millennia make 7.5 billion years, which fits 64
  // bits, while an unchecked count could overflow.
  if (count < -kMost || count > kMost) return error_out_of_range();
  count *= unit.steps;
  switch (unit.step) {
    case Day:
      return civil_date_add_days(date, count);
    case WorkDay:
      return add_weekdays(date, count);
    case Month:
      return add_calendar_years_months(date, calendar, 0, count);
    case Year:
      return add_calendar_years_months(date, calendar, count, 0);
  }
  // Each `Step` returns above. A new one needs its own case, since reaching this line is undefined
  // behaviour.
  std::unreachable();
}

// Fails beyond 64 bits but accepts fractions: `add_amount` passes 1.5, relies on getting 1, and
// adds the rest itself.
Result<std::int64_t> whole_number(const Decimal& value) {
  if (auto whole = value.to_int64()) return *whole;
  return error_out_of_range();
}

Result<std::int64_t> whole_seconds(const Decimal& amount, UnitRow unit) {
  constexpr int kExactPlaces = 9;  // a third of an hour has 1,199.99… seconds
  // Rounding comes first because the conversion drops what is left of a second; without it a third
  // of an hour would lose one. 500 milliseconds therefore count as 0 seconds.
  return whole_number(TRY(checked_multiply(amount, unit_at(unit).base_value)).round(kExactPlaces));
}

/// The amount and unit of a duration; a mere number counts days.
std::optional<Quantity> as_quantity(const CalcValue& duration) {
  if (const auto* quantity = std::get_if<Quantity>(&duration)) return *quantity;
  if (const auto* number = std::get_if<Number>(&duration)) {
    return Quantity{number->value, {.row = "days"_unit}};
  }
  return std::nullopt;
}

Result<DateValue> add_amount(const DateValue& date, const Quantity& duration, bool subtract,
                             const Clock& clock) {
  // With the sign settled here, everything below only adds.
  const Decimal amount = subtract ? -duration.value : duration.value;
  const UnitRow unit = duration.unit.row;
  if (std::ranges::find(kClockUnits, unit) != std::end(kClockUnits)) {
    return date_plus_seconds(date, TRY(whole_seconds(amount, unit)), clock);
  }
  const CalendarUnit* calendar_unit = find_calendar_unit(unit);
  if (calendar_unit == nullptr) return error_unrecognized("date arithmetic");

  DateValue moved = date;
  // Whole units go first, along the calendar, and the fraction follows from the new date. Noon on
  // 7 March plus 1.5 days is noon on 8 March and then 12 hours, even if a clock change lies
  // between.
  moved.date = TRY(move_date(date.date, date.calendar, *calendar_unit, TRY(whole_number(amount))));
  // The old instant belongs to the old date. `finish_move` computes a new one if the start had
  // one.
  moved.instant_ms.reset();
  moved.civil_override = CivilOverride::TimePutOnDate;
  // A value shown as a bare weekday, such as Monday, would look unmoved a week later, so the date
  // now appears beside the weekday.
  moved.with_weekday = date.with_weekday || date.weekday_only;
  moved.weekday_only = false;
  const bool by_days = calendar_unit->step == Day || calendar_unit->step == WorkDay;
  // A month and year can't show a move by days, but stays fitting for months and years.
  if (by_days && date.display == DateDisplay::MonthYear) moved.display = DateDisplay::Date;
  // Work days have no parts: 1.5 weekdays move by one.
  if (amount.is_integer() || calendar_unit->step == WorkDay) return moved;
  const Decimal part = TRY(checked_multiply(amount.fraction(), unit_at(unit).base_value));
  return date_plus_seconds(moved, TRY(whole_number(part.round(0))), clock);
}

/// What a move does to a value that is shown as a mere time while it is today.
enum class TodayMark : std::uint8_t {
  KeepInOwnZone,  // by hours: of a value with a zone it stays; other values then show date and time
  ShowTime,       // by days and a part of a day
  ShowDate,       // by whole days
};

/// A value that stood for an exact instant does so again.
Result<DateValue> finish_move(const DateValue& start, DateValue moved, TodayMark mark,
                              const Clock& clock) {
  moved.ends_period = false;
  if (start.instant_ms && start.civil_override == CivilOverride::AsWritten) {
    // Computed from the moved date and time, so a day may last 23 or 25 hours across a clock
    // change.
    moved.instant_ms = TRY(date_value_in_system_zone(moved, clock));
    moved.civil_override = CivilOverride::AsWritten;
  }
  // A time alone is clear only while the date is unchanged, or for a move by hours in a zone of
  // the value's own.
  const bool stays = moved.date == start.date || (mark == TodayMark::KeepInOwnZone && start.zone);
  if (moved.time_if_today && !stays) {
    moved.time_if_today = false;
    if (mark != TodayMark::ShowDate && moved.time_of_day) moved.display = DateDisplay::DateTime;
  }
  return moved;
}

}  // namespace

// The result points into a constant table, so it stays valid and nobody has to free it.
const CalendarUnit* find_calendar_unit(UnitRow unit) {
  const auto* row = std::ranges::find(kCalendarUnits, unit, &CalendarUnit::unit);
  return row == std::end(kCalendarUnits) ? nullptr : row;
}

CalcResult add_quantity_to_date(const DateValue& date, const CalcValue& duration, bool subtract,
                                const Clock& clock) {
  if (const Timespan* span = plain_timespan(duration)) {
    return add_seconds_to_date(date, span->seconds, subtract, clock);
  }
  auto quantity = as_quantity(duration);
  if (!quantity) return error_unrecognized("date arithmetic");
  // "5pm + 30m". Beside a mere day, "m" may as well be months.
  if (date.has_time() || date.instant_ms) quantity = metres_as_minutes(*quantity);
  const DateValue moved = TRY(add_amount(date, *quantity, subtract, clock));
  // Read after metres may have become minutes, and after `add_amount` has refused units that are
  // not of time; only then is the base value a number of seconds.
  const bool by_clock = unit_at(quantity->unit.row).base_value < kSecondsPerDay;
  const bool by_part = std::holds_alternative<Quantity>(duration) && !quantity->value.is_integer();
  const TodayMark mark = by_clock  ? TodayMark::KeepInOwnZone
                         : by_part ? TodayMark::ShowTime
                                   : TodayMark::ShowDate;
  return Date{TRY(finish_move(date, moved, mark, clock))};
}

CalcResult add_seconds_to_date(const DateValue& date, const Decimal& seconds, bool subtract,
                               const Clock& clock) {
  const std::int64_t whole = TRY(whole_seconds(subtract ? -seconds : seconds, "seconds"_unit));
  const DateValue moved = TRY(date_plus_seconds(date, whole, clock));
  return Date{TRY(finish_move(date, moved, TodayMark::KeepInOwnZone, clock))};
}

CalcResult add_calendar_span_to_date(const DateValue& date, const CalendarSpan& span, bool subtract,
                                     const Clock& clock) {
  // Larger parts go first, and each cuts the day to its month on its own: 29 February 2024 plus a
  // year and a month passes 28 February 2025 and ends on 28 March.
  const Quantity parts[] = {{span.years, {.row = "years"_unit}},
                            {span.months, {.row = "months"_unit}},
                            {span.days, {.row = "days"_unit}},
                            {span.remaining_seconds, {.row = "seconds"_unit}}};
  DateValue moved = date;
  for (const Quantity& part : parts) {
    // Zero parts are skipped, as even 0 seconds would go through the instant and turn a mere date
    // into a date with a time.
    if (!part.value.is_zero()) moved = TRY(add_amount(moved, part, subtract, clock));
  }
  return Date{TRY(finish_move(date, moved, TodayMark::KeepInOwnZone, clock))};
}

Result<DateValue> date_plus_seconds(const DateValue& date, std::int64_t seconds,
                                    const Clock& clock) {
  std::int64_t millis = TRY(date_value_in_system_zone(TRY(with_whole_last_day(date)), clock));
  // Both steps are checked, as seconds near the 64-bit limit overflow when they become
  // milliseconds.
  if (__builtin_mul_overflow(seconds, 1000, &seconds) ||
      __builtin_add_overflow(millis, seconds, &millis)) {
    return error_out_of_range();
  }
  DateValue moved;
  if (date.zone) {
    moved = TRY(date_value_from_millis_in_zone(millis, *date.zone, clock));
  } else {
    moved = TRY(date_value_from_unix_millis(millis, DateDisplay::DateTime, clock));
    // Unless the start was an exact instant as written, the result is marked as a time put on a
    // date.
    if (date.civil_override != CivilOverride::AsWritten || !date.instant_ms) {
      moved.civil_override = CivilOverride::TimePutOnDate;
    }
  }
  // `moved` was built from milliseconds alone, so what the instant can't tell is copied from the
  // start.
  moved.calendar = date.calendar;
  moved.gregorian_input = date.gregorian_input;
  moved.time_if_today = date.time_if_today;
  return moved;
}

Result<DateValue> date_after_duration(const Decimal& amount, UnitRow unit, const ZonedTime& base,
                                      CalendarId calendar, const Clock& clock) {
  const bool by_clock = unit_at(unit).base_value < kSecondsPerDay;
  const CalendarUnit* calendar_unit = find_calendar_unit(unit);
  CivilDate date = base.date();
  std::int64_t rest = 0;
  if (calendar_unit != nullptr && amount.is_integer()) {
    date = TRY(move_date(date, calendar, *calendar_unit, TRY(whole_number(amount))));
  } else {
    // Fractions of calendar units use the unit's mean length in seconds. The unit is not checked
    // here, so it must be one of time.
    rest = TRY(whole_seconds(amount, unit));
    if (!by_clock) {
      // Full days move the date and the remainder the instant: 1.5 days are 129,600 seconds, so
      // one day and 43,200 seconds. Division and remainder both round toward zero, so negative
      // amounts split with one sign.
      date = TRY(civil_date_add_days(date, rest / kSecondsPerDay));
      rest %= kSecondsPerDay;
    }
  }
  std::int64_t millis = base.unix_millis();
  // On a new date the same wall-clock time is looked up again, taking the earlier instant if it
  // occurs twice. On an unchanged date the instant of `base` is kept, which may be the later of
  // two.
  if (date != base.date()) {
    const LocalInstants instants = TRY(local_time_candidates(date, base.time_of_day(), base.zone));
    millis = ZonedTime{instants.earlier, base.zone}.unix_millis();
  }
  if (__builtin_mul_overflow(rest, 1000, &rest) || __builtin_add_overflow(millis, rest, &millis)) {
    return error_out_of_range();
  }
  return date_value_from_unix_millis(
      millis, rest != 0 || by_clock ? DateDisplay::DateTime : DateDisplay::Date, clock);
}

}  // namespace calculator
