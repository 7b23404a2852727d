// How a locale writes numbers, dates and names.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "time/civil.h"
#include "time/date_value.h"
#include "units/catalog.h"

namespace calculator {

enum class DateStyle : std::uint8_t { MonthDay, DayMonth, DottedDayMonth, YearMonthDay };

/// A month's name in common and in leap years of its calendar.
struct CalendarMonthNames {
  std::optional<std::string> common;
  std::optional<std::string> leap;
};
/// Keyed by month code: "M05", and "M05L" for a leap month.
using CalendarMonthMap = std::map<std::string, CalendarMonthNames, std::less<>>;
using NameMap = std::map<std::string, std::string, std::less<>>;

/// Patterns and names with which dates and numbers are written. Patterns hold placeholders such as
/// "{day}". The host may supply one; else it is made from the locale's date style, hour cycle and
/// names.
struct LocalePresentation {
  std::string calendar;
  CalendarMonthMap calendar_months;
  NameMap eras;
  CalendarMonthMap calendar_standalone_months;
  CalendarMonthMap calendar_short_months;
  CalendarMonthMap calendar_month_year_months;
  NameMap year_names;
  std::string tomorrow;
  std::string yesterday;
  std::string digits;  // ten characters
  std::string negative_prefix;
  std::string negative_suffix;
  std::string negative_percent_prefix;
  std::string negative_percent_suffix;
  std::string percent_prefix;
  std::string percent_suffix;
  std::string date;
  std::string month_day;
  std::string month_year;
  std::string date_time;
  std::string date_time_seconds;
  std::string time;
  std::string time_seconds;
  std::string hour_cycle;  // "h11", "h12", "h23" or "h24"
  bool pad_hour = false;
  std::vector<std::string> day_periods;  // one for each hour of the day
  std::vector<std::string> months;
  std::vector<std::string> standalone_months;
  std::vector<std::string> short_months;
  std::vector<std::string> weekdays;  // Monday first
  std::vector<std::string> short_weekdays;
};

/// A month of another calendar than the Gregorian one.
struct CalendarMonth {
  std::string code;  // "M05L"
  bool leap_years_only = false;
};

/// The names by which months and weekdays are found, folded once: in lower case, and without the
/// full stop of abbreviations.
struct CalendarNames {
  std::map<std::string, int, std::less<>> months;
  std::map<std::string, CalendarMonth, std::less<>> calendar_months;
  std::map<std::string, Weekday, std::less<>> weekdays;
  std::map<std::string, Weekday, std::less<>> short_weekdays;
  /// In full those with more than letters, such as "segunda-feira" and "ม.ค.", and all their signs.
  std::vector<std::u32string> with_signs;
  std::u32string signs;
};

struct LocaleProfile {
  std::string language;
  std::string locale_id;  // "en-us"
  std::string currency_code = "USD";
  CalendarId calendar = CalendarId::Gregorian;
  Weekday first_weekday = 1;
  MeasurementSystem measurement_system = MeasurementSystem::Metric;
  UnitRow temperature_unit = 0;  // set from the tag
  bool euro_symbol_after = false;

  char32_t decimal_separator = U'.';
  /// Set from the tag or the host's profile; a mere separator option leaves it alone.
  bool decimal_comma = false;
  std::string grouping_separator = ",";  // one character
  std::u32string input_grouping_separators = U",";
  std::size_t primary_grouping_size = 3;
  std::size_t secondary_grouping_size = 3;
  std::size_t minimum_grouping_digits = 1;

  DateStyle date_style = DateStyle::MonthDay;
  bool hour_cycle_24 = false;
  std::vector<std::string> month_names;                     // 12, January first
  std::vector<std::string> weekday_names;                   // 7, Monday first
  LocalePresentation presentation;                          // made from the four fields above
  std::optional<LocalePresentation> presentation_override;  // the host's own
  CalendarNames names;                                      // all of those above

  const LocalePresentation& active_presentation() const {
    return presentation_override ? *presentation_override : presentation;
  }
};

/// The profile of a locale tag with its "-u-" keys. Never fails: unknown parts take the defaults.
LocaleProfile parse_locale_tag(std::string_view tag);

/// Fills `presentation` and `names`. Whoever changes one of the other fields calls it.
void build_locale_patterns(LocaleProfile& locale);
/// From the locale's own names and those of the host.
CalendarNames fold_names(const LocaleProfile& locale);

/// Native digits where the host's presentation has some; else the text as it is.
std::string localize_digits(const LocaleProfile& locale, std::string text);
/// As above, and a leading "-" becomes the host's affixes around the whole.
std::string localize_number_text(const LocaleProfile& locale, std::string text);

/// Names of months and weekdays, the locale's own first, then the English ones.
std::optional<int> parse_month_name(const LocaleProfile& locale, std::string_view text);
std::optional<int> month_from_english_name(std::string_view lower_case_word);
std::optional<Weekday> parse_weekday_name(const LocaleProfile& locale, std::string_view text);
/// "monday", not "mon".
std::optional<Weekday> parse_full_weekday_name(const LocaleProfile& locale, std::string_view text);
std::optional<Weekday> weekday_from_name(std::string_view lower_case_word);

/// The calendar to which a month name belongs, and dates made with such a name.
CalendarId month_name_calendar(const LocaleProfile& locale, std::string_view name);
Result<CivilDate> month_name_date(const LocaleProfile& locale, int year, std::string_view month,
                                  int day, const Clock& clock);
Result<CivilDate> next_month_name_date(const LocaleProfile& locale, CivilDate reference,
                                       std::string_view month, int day);

/// Three numbers in the order in which they were written; nothing when they are no date.
struct NumericDateParts {
  std::int64_t first = 0;
  std::int64_t second = 0;
  std::int64_t third = 0;
  char separator = '-';
  bool two_digit_year = false;
  bool may_begin_with_year = false;

  friend bool operator==(const NumericDateParts&, const NumericDateParts&) = default;
};
/// The year that two digits stand for.
constexpr std::int64_t full_year(std::int64_t year) { return year + (year >= 50 ? 1900 : 2000); }
/// The date of such numbers, if they are one.
std::optional<DateValue> date_from_numeric_parts(DateStyle style, CalendarId calendar,
                                                 const NumericDateParts& parts, const Clock& clock);

/// A date written with a presentation's pattern ("{month} {day}").
std::string format_presentation_pattern(const DateValue& date, std::string_view pattern,
                                        const LocaleProfile& locale);
/// A date written with pattern letters ("yyyy-MM-dd").
std::string format_date_pattern(const DateValue& date, std::string_view pattern,
                                const LocaleProfile& locale);

}  // namespace calculator
