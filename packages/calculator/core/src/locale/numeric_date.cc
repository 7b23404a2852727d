// Dates written as three numbers: which of them is the year, the month and the day.
#include <limits>

#include "calendar/calendar_system.h"
#include "locale/locale_profile.h"

namespace calculator {
namespace {

// Serves twice: a first number this large must be the year, and a smaller year is refused in
// calendars without short years.
constexpr std::int64_t kLeastFullYear = 1000;
constexpr std::int64_t kLastGregorianYear = 3000;

struct DateFields {
  std::int64_t year;
  std::int64_t month;
  std::int64_t day;
};

// Only the last number is expanded from two digits here; a leading short year is expanded by the
// caller.
DateFields order_fields(DateStyle style, bool short_years, const NumericDateParts& parts) {
  const std::int64_t first = parts.first;
  const std::int64_t second = parts.second;
  const std::int64_t third = parts.two_digit_year ? full_year(parts.third) : parts.third;
  if (first >= kLeastFullYear || (short_years && style == DateStyle::YearMonthDay)) {
    return {first, second, third};
  }
  // A dot means day first even in a month-first style: 3.4.2025 is 3 April. So does a first number
  // above 12.
  const bool month_first = style == DateStyle::MonthDay && first < 13 && parts.separator != '.';
  return month_first ? DateFields{third, first, second} : DateFields{third, second, first};
}

}  // namespace

std::optional<DateValue> date_from_numeric_parts(DateStyle style, CalendarId calendar,
                                                 const NumericDateParts& parts,
                                                 const Clock& clock) {
  if (parts.may_begin_with_year && style == DateStyle::YearMonthDay) {
    // The flags stay unset in this copy, so the call recurses only once and 5 in 24/6/5 stays a
    // day.
    const NumericDateParts year_first{full_year(parts.first), parts.second, parts.third};
    if (const auto date = date_from_numeric_parts(style, calendar, year_first, clock)) return date;
  }
  const bool short_years = has_short_years(calendar);
  const auto [year, month, day] = order_fields(style, short_years, parts);
  if (!short_years && year < kLeastFullYear) return std::nullopt;
  if ((calendar == CalendarId::Gregorian || calendar == CalendarId::Iso) &&
      year > kLastGregorianYear) {
    return std::nullopt;
  }
  // Month 13 is let through for calendars with leap months. The year limit also keeps the casts
  // below lossless.
  if (month < 1 || month > 13 || day < 1 || day > 31 ||
      year > std::numeric_limits<std::int16_t>::max()) {
    return std::nullopt;
  }
  const int written_year = static_cast<int>(year);
  const CalendarId meant = calendar_of_year(calendar, written_year, clock);
  const auto date =
      calendar_date_from_fields(meant, resolve_calendar_year(meant, written_year, clock),
                                static_cast<int>(month), static_cast<int>(day));
  if (!date) return std::nullopt;
  // The flag follows the calendar actually used, which the year may have changed from the one
  // passed in.
  return DateValue{.date = *date, .gregorian_input = meant == CalendarId::Gregorian};
}

}  // namespace calculator
