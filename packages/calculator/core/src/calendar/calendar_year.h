// The shape of one year in each calendar system: when it starts, and its months.
#pragma once

#include <array>
#include <cstdint>

#include "time/date_value.h"

namespace calculator {

struct CalendarYear {
  std::int64_t first_day = 0;  // days since 1 January 1970
  std::uint8_t months = 12;
  /// The place of the month that repeats the number of the one before it; 0: there is none.
  std::uint8_t leap_month = 0;
  bool leap = false;
  std::array<std::uint8_t, 13> month_lengths = {};

  constexpr int length() const {
    int days = 0;
    for (std::uint8_t length : month_lengths) days += length;
    return days;
  }
  friend bool operator==(const CalendarYear&, const CalendarYear&) = default;
};

CalendarYear calendar_year(CalendarId calendar, int year);

struct NumberedYear {
  int number = 0;
  CalendarYear year;
};
NumberedYear calendar_year_at(CalendarId calendar, std::int64_t day);

/// Where a search for a day of a leap month goes on that has come to this year in steps of 1 or -1:
/// at once past all years for a month that never is one. Chinese and Korean years outside of the
/// table take long to compute, and thousands of them may not have the day.
int skip_to_leap_month(CalendarId calendar, int year, int month, int day, int step);

/// The months of every year; 0 where some years have a leap month.
int months_each_year(CalendarId calendar);

}  // namespace calculator
