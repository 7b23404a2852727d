// What the sentences about the time between two dates share.
#pragma once

#include "parser/parser.h"

namespace calculator {

/// Notes the interval for the host.
void note_interval(ParserContext& context, std::int64_t start_ms, std::int64_t end_ms,
                   std::optional<UnitRow> unit);
/// As above, unless one end has no instant.
void note_interval(ParserContext& context, const DateValue& start, const DateValue& end,
                   std::optional<UnitRow> unit);
/// The calendar in which the months between two dates are counted.
CalendarId common_calendar(const ParserContext& context, const DateValue& a, const DateValue& b);

/// "in workdays" after two dates.
Reading<CalcValue> count_workdays(ParserContext& context, CivilDate start, CivilDate end,
                                  bool inclusive);

/// "June", "this month", at the end of the line.
Reading<DatePeriod> parse_trailing_period(ParserContext& context);
/// A week, month, quarter or year by name, or "this month". The number in "1500 minutes" is no
/// year.
Reading<DatePeriod> parse_counted_period(ParserContext& context);

/// "Until" a date ahead, or "since" one that is over.
enum class CountDirection : std::uint8_t { Until, Since };

/// A date in that direction: without a year it is the next or the last one. A span of dates counts
/// from its start.
Reading<DateValue> parse_date_toward(ParserContext& context, CountDirection direction);
/// As above, also a month or year alone: until its first day, or since its last.
Reading<DateValue> parse_count_target(ParserContext& context, CountDirection direction);

/// On the words after "work hours".
CalcResult tell_work_hours(ParserContext& context);

}  // namespace calculator
