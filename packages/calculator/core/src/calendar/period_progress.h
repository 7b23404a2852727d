// How much of the current day, week, month or year is over.
#pragma once

#include <string_view>

#include "calc_error.h"
#include "time/clock.h"
#include "time/date_value.h"

namespace calculator {

/// 0 when the period ("day", "week", "month", "year") starts, 1 when it ends.
Result<double> period_elapsed_fraction(std::string_view period, Weekday first_weekday,
                                       CalendarId calendar, const Clock& clock);

}  // namespace calculator
