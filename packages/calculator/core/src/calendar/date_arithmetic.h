// Moving dates by durations: days and longer units move the date, shorter ones the instant.
#pragma once

#include "calendar/date_difference.h"
#include "time/date_value.h"
#include "value/calc_value.h"

namespace calculator {

/// Units that move the date: so many days, work days, months or years for each one.
struct CalendarUnit {
  enum class Step : std::uint8_t { Day, WorkDay, Month, Year };
  UnitRow unit;
  Step step;
  int steps = 1;
};
/// Null for other units.
const CalendarUnit* find_calendar_unit(UnitRow unit);

CalcResult add_quantity_to_date(const DateValue& date, const CalcValue& duration, bool subtract,
                                const Clock& clock);
CalcResult add_seconds_to_date(const DateValue& date, const Decimal& seconds, bool subtract,
                               const Clock& clock);
/// Years, months, days and seconds one after another, instead of the length in seconds.
CalcResult add_calendar_span_to_date(const DateValue& date, const CalendarSpan& span, bool subtract,
                                     const Clock& clock);
Result<DateValue> date_plus_seconds(const DateValue& date, std::int64_t seconds,
                                    const Clock& clock);

/// `amount` units of time after `base`, along the calendar.
Result<DateValue> date_after_duration(const Decimal& amount, UnitRow unit, const ZonedTime& base,
                                      CalendarId calendar, const Clock& clock);

}  // namespace calculator
