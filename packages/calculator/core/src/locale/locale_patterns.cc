// The presentation of locales for which the host gave none.
#include "locale/locale_profile.h"

namespace calculator {
namespace {

struct DatePatterns {
  std::string_view date;
  std::string_view month_day;
  std::string_view month_year;
};
// Indexed by the numeric value of DateStyle, so the rows must stay in the order of its
// enumerators: DottedDayMonth is 2 and takes the third row.
constexpr DatePatterns kDatePatterns[] = {
    // by date style
    {"{month} {day}, {year}", "{month} {day}", "{month} {year}"},
    {"{day} {month} {year}", "{day} {month}", "{month} {year}"},
    {"{day}. {month} {year}", "{day}. {month}", "{month} {year}"},
    {"{year} {month} {day}", "{month} {day}", "{year} {month}"},
};

LocalePresentation presentation_of(const LocaleProfile& locale) {
  const DatePatterns& patterns = kDatePatterns[static_cast<std::size_t>(locale.date_style)];
  const std::string day_period = locale.hour_cycle_24 ? "" : " {dayPeriod}";

  LocalePresentation presentation;
  presentation.calendar = "gregory";
  presentation.tomorrow = "Tomorrow at";
  presentation.yesterday = "Yesterday at";
  presentation.digits = "0123456789";
  presentation.date = patterns.date;
  presentation.month_day = patterns.month_day;
  presentation.month_year = patterns.month_year;
  presentation.time = "{hour}:{minute}" + day_period;
  presentation.time_seconds = "{hour}:{minute}:{second}" + day_period;
  // Joined from fields set just above, so date, time and time_seconds must be filled first.
  presentation.date_time = presentation.date + " at " + presentation.time;
  presentation.date_time_seconds = presentation.date + " at " + presentation.time_seconds;
  presentation.hour_cycle = locale.hour_cycle_24 ? "h23" : "h12";
  presentation.pad_hour = locale.hour_cycle_24;
  // One entry for each hour: 0 to 11 are AM, 12 to 23 PM. On a 24-hour clock all stay empty, and
  // the time patterns have no {dayPeriod}.
  presentation.day_periods.assign(24, locale.hour_cycle_24 ? "" : "AM");
  if (!locale.hour_cycle_24) std::fill_n(presentation.day_periods.begin() + 12, 12, "PM");
  presentation.months = locale.month_names;
  presentation.standalone_months = locale.month_names;
  presentation.short_months = locale.month_names;
  presentation.weekdays = locale.weekday_names;
  presentation.short_weekdays = locale.weekday_names;
  return presentation;
}

}  // namespace

// Replaces both fields as a whole, so changes made to them by hand are lost. The host's
// presentation_override is left as it is, but fold_names reads it, so a new override calls for
// this too.
void build_locale_patterns(LocaleProfile& locale) {
  locale.presentation = presentation_of(locale);
  locale.names = fold_names(locale);
}

}  // namespace calculator
