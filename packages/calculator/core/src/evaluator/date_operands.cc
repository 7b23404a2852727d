// Dates and times of day in sums and differences.
#include "calendar/date_arithmetic.h"
#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Such a value is shown as a time alone while it is today.
bool is_time_of_day(const DateValue& date) { return date.time_if_today; }

/// To the minute.
DateValue today_at(std::int64_t seconds, const Clock& clock) {
  // Seconds past the last whole minute are dropped: 45296 (12:34:56) becomes 45240, which is
  // 12:34.
  return {.time_of_day = time_after_midnight(seconds - seconds % 60),
          .date = clock.today(),
          .time_if_today = true,
          .display = DateDisplay::DateTime};
}

/// The time between two dates, whichever comes first: in whole days unless one has a time.
CalcResult difference(const DateValue& a, const DateValue& b, const Clock& clock) {
  if (!a.is_moment() && !b.is_moment()) {
    return timespan_of(Decimal(std::abs(days_between(a.date, b.date)) * kSecondsPerDay));
  }
  // With a time on either side, the exact instants count. The ends are in thousandths of a second,
  // hence the division by 1000.
  const auto [from, to] = TRY(interval_ends(a, b, clock));
  return timespan_of(checked_divide(std::abs(to - from), 1000));
}

CalcResult add_hours(const DateValue& date, const Decimal& hours, const Clock& clock) {
  const auto seconds = TRY(checked_multiply(hours, 3600)).to_int64();
  if (!seconds) return error_out_of_range();
  DateValue moved = TRY(date_plus_seconds(date, *seconds, clock));
  // Without a zone, a time that crosses midnight has to show its day: 23:00 plus 2 hours is 01:00
  // tomorrow, which would read as today if it stayed a time alone.
  if (!date.zone && moved.date != date.date) {
    moved.time_if_today = false;
    if (moved.time_of_day) moved.display = DateDisplay::DateTime;
  }
  return Date{moved};
}

}  // namespace

// 5400 gives 01:30, while 90 (not a whole minute), negative seconds and a full day or more give
// nothing.
std::optional<DateValue> clock_time_today(const Decimal& seconds, const Clock& clock) {
  const auto whole = seconds.to_int64();
  if (!whole || !seconds.is_integer() || *whole < 0 || *whole >= kSecondsPerDay ||
      *whole % 60 != 0) {
    return std::nullopt;
  }
  return today_at(*whole, clock);
}

CalcResult add_to_date(const DateValue& date, const CalcValue& right, const Sum& sum) {
  const Clock& clock = *sum.config.clock;
  if (const auto* span = std::get_if<Timespan>(&right)) {
    // 15:00 - 9:30 is read as two times of day and gives the 5.5 hours between them. A clock span
    // that names no time today, such as 25:00, falls through and is subtracted as a duration.
    if (sum.subtract && span->clock && is_time_of_day(date)) {
      if (const auto time = clock_time_today(span->seconds, clock)) {
        return difference(date, *time, clock);
      }
    }
    // Months have no fixed length in seconds, so they must be caught before the span is read as
    // elapsed time.
    if (span->months != 0) {
      return add_quantity_to_date(date, Quantity{span->months, {"months"_unit}}, sum.subtract,
                                  clock);
    }
  }
  if (const auto time = ElapsedTime::from(right)) {
    return add_seconds_to_date(date, time->seconds, sum.subtract, clock);
  }
  if (const auto* other = std::get_if<Date>(&right); other != nullptr && sum.subtract) {
    return difference(date, other->date, clock);
  }
  // A bare number means hours only beside a time of day; beside other dates it goes on to the
  // general call below.
  if (const auto* hours = std::get_if<Number>(&right); hours != nullptr && is_time_of_day(date)) {
    return add_hours(date, sum.subtract ? -hours->value : hours->value, clock);
  }
  return add_quantity_to_date(date, right, sum.subtract, clock);
}

Reading<CalcValue> add_to_time_of_day(const Timespan& time, const CalcValue& right,
                                      const Sum& sum) {
  if (!time.clock) return not_mine;
  const Clock& clock = *sum.config.clock;
  if (const auto* hours = std::get_if<Number>(&right)) {
    const Decimal seconds = TRY(checked_multiply(hours->value, 3600));
    const auto total = TRY(sum(time.seconds, seconds)).to_int64();
    if (!total) return error_out_of_range();
    // A sum that leaves the day stays a clock span: 23:00 + 2 is 90000 seconds, not a time
    // tomorrow. 9:00 + 2 is 39600 and becomes 11:00 today.
    if (*total < 0 || *total >= kSecondsPerDay) return timespan_of(Decimal(*total), true);
    return Date{today_at(*total, clock)};
  }
  const auto today = clock_time_today(time.seconds, clock);
  if (const auto* date = std::get_if<Date>(&right)) {
    if (!today || !is_time_of_day(date->date)) return error_unrecognized("addition");
    return add_to_date(*today, right, sum);
  }
  const auto* span = std::get_if<Timespan>(&right);
  if (!today || (span != nullptr && span->clock)) return not_mine;
  // Only failure matters here, as the result is dropped: a quantity that cannot be read as seconds
  // leaves before it reaches the date.
  if (std::holds_alternative<Quantity>(right)) {
    TRY(quantity_as_seconds(right));
  } else if (!ElapsedTime::from(right)) {
    return not_mine;
  }
  return add_to_date(*today, right, sum);
}

}  // namespace calculator
