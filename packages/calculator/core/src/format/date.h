// Dates and spans of dates as the user reads them.
#pragma once

#include <string>

#include "context/calculator_config.h"
#include "time/date_value.h"

namespace calculator {

/// "9:30 AM", "Tomorrow at 9:30 AM", "June 12", "March 5, 2024": as short as today's date allows.
std::string format_date_result(const DateValue& value, const CalculatorConfig& config);
/// "Jul 1 – Sep 30, 2026"; the end is the day after the last.
Result<std::string> format_date_span(const DateValue& start, CivilDate end,
                                     const LocaleProfile& locale);

}  // namespace calculator
