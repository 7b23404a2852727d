// Dates in the calendar systems of the world. Everything else in the calculator holds dates of the
// Gregorian calendar and comes here to count months and years as another calendar does.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "calc_error.h"
#include "time/clock.h"
#include "time/date_value.h"

namespace calculator {

/// The system with an identifier of locales ("islamic-umalqura"); Gregorian for any other text.
CalendarId calendar_kind_from_identifier(std::string_view identifier);

/// "M05L" is the leap month after the fifth month. A month keeps its code in every year, whereas
/// its place in the year depends on the leap months before it.
struct MonthCode {
  std::uint8_t number = 1;
  bool leap = false;

  std::string text() const;
  friend bool operator==(const MonthCode&, const MonthCode&) = default;
};

struct CalendarDate {
  /// The number by which the calendar counts its years throughout, also across eras; for the
  /// Chinese and Korean calendars the Gregorian year in which the year begins.
  int year = 0;
  int month = 1;  // its place in the year, up to 13
  MonthCode month_code;
  int day = 1;
  bool leap_year = false;
  /// "ce", "reiwa"; empty where years are counted in cycles of 60.
  std::string_view era;
  int year_of_era = 0;  // or of the cycle, 1 to 60

  int day_of_year = 1;
  int days_in_month = 0;
  int days_in_year = 0;
};

CalendarDate to_calendar_date(CivilDate date, CalendarId calendar);

/// Nothing is rounded to a date that exists: 30 February is an error.
Result<CivilDate> calendar_date_from_fields(CalendarId calendar, int year, int month, int day);
Result<CivilDate> calendar_date_from_code(CalendarId calendar, int year, std::string_view code,
                                          int day);
/// The first day of a month; of Japanese years below 1000 in the era of today.
Result<CivilDate> calendar_date_in(CalendarId calendar, int year, int month, const Clock& clock);

/// Years first, and the month keeps its code in them; then months. A day that the month reached
/// does not have becomes its last.
Result<CivilDate> add_calendar_years_months(CivilDate date, CalendarId calendar, std::int64_t years,
                                            std::int64_t months);
/// Whole months or years, negative when `to` is the earlier date. A month counts when its day is
/// reached: none lies between 31 January and 29 February.
std::int64_t calendar_months_between(CivilDate from, CivilDate to, CalendarId calendar);
std::int64_t calendar_years_between(CivilDate from, CivilDate to, CalendarId calendar);

/// Whether years are often written with fewer than four digits, as eras and young calendars allow.
bool has_short_years(CalendarId calendar);
/// The calendar in which a written year is near: also where the calendar is the Thai one, 2027 is a
/// year of the Gregorian calendar.
CalendarId calendar_of_year(CalendarId calendar, int year, const Clock& clock);
/// A year as users write it: the Japanese year 7 is year 7 of the era of today, and the Thai year
/// 2027 is 2570.
int resolve_calendar_year(CalendarId calendar, int year, const Clock& clock);
/// The year that is meant beside a Gregorian month or a holiday: the Thai "christmas 2570" is in
/// 2027.
int gregorian_year(CalendarId calendar, int year, const Clock& clock);
int current_calendar_year(CalendarId calendar, const Clock& clock);

/// 1 up to the end of the week that starts on the month's first Monday, then 2 and so on.
int week_of_month(CivilDate date, CalendarId calendar);

/// A date whose year was left out, in the next or previous year in which it exists and lies on the
/// wanted side of the reference. Other dates stay as they are.
Result<DateValue> roll_inferred_year_forward(DateValue value, CivilDate reference);
Result<DateValue> roll_inferred_year_back(DateValue value, CivilDate reference);

}  // namespace calculator
