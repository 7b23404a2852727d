// The words and numbers that dates are made of, and the periods that they name.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "parser/parser.h"

namespace calculator {

// date_parts.cc

/// Today, or the day that stands in for it while a date is looked for.
CivilDate reference_day(const ParserContext& context);
/// A month as it was written. Its name tells the calendar that is meant.
struct MonthName {
  std::string text;
  CalendarId calendar = CalendarId::Gregorian;
};
std::optional<MonthName> parse_month_words(ParserContext& context);
/// The year that may follow a month, a quarter or a holiday; 25 is 2025.
Reading<int> parse_year(ParserContext& context, CalendarId calendar);
/// "Q3" and "Q+3" are 3.
std::optional<int> eat_quarter(ParserContext& context);
/// Whether a time of day follows the token at the position, with or without "at". Reads nothing.
bool time_follows_token(ParserContext& context);

// date_readers.cc

/// "3/21" or "21-3", in the order of the locale.
std::optional<Date> parse_numeric_month_day(ParserContext& context, const Decimal& first);

// periods.cc

enum class PeriodLength : std::uint8_t { Week, Month, Quarter, Year };
std::optional<PeriodLength> period_length_from_word(std::string_view lower_case_word);
/// The period that holds today, or the one so many periods later.
Result<DatePeriod> current_period(const CalculatorConfig& config, PeriodLength length, int offset);
Result<CivilDate> first_day_of_quarter(CalendarId calendar, int year, int quarter,
                                       const Clock& clock);
/// A quarter as a value; it ends on the day after its last.
CalcResult quarter_span(CalendarId calendar, CivilDate first_day);

// clock_questions.cc

Reading<CalcValue> parse_time_question(ParserContext& context);
Reading<CalcValue> parse_local_time_question(ParserContext& context);
Reading<CalcValue> parse_date_question(ParserContext& context);

}  // namespace calculator
