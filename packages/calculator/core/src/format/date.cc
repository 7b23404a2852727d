/*
 * Writes a date value as short text whose form depends on how near it is to today, and writes
 * spans of dates. format_date_result tries the forms in a fixed order: ISO text, the bare time,
 * the weekday, seconds, date with time, and last a plain date. Today is taken in the value's own
 * zone, while ISO text is shown in the system's zone. A span is given with an exclusive end and
 * names a shared year once.
 */
#include "format/date.h"

#include <fmt/format.h>

#include "calendar/calendar_system.h"

namespace calculator {
namespace {

/// "2024-03-05T14:30:00+01:00" as clocks of the system's zone show it.
std::optional<std::string> iso_text(const DateValue& value, const Clock& clock) {
  const auto millis = date_value_in_system_zone(value, clock);
  if (!millis) return std::nullopt;
  const auto local = zoned_time_from_unix_millis(*millis, clock.system_zone());
  if (!local) return std::nullopt;
  const CivilDate date = local->date();
  const TimeOfDay time = local->time_of_day();
  // The offset is that of the shown instant, not of now, so it follows summer time at that date.
  // An offset of -12600 seconds becomes 210 minutes and prints as -03:30; odd seconds are dropped.
  const int offset = local->zone.offset_at(local->instant);
  const int minutes = std::abs(offset) / 60;
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}{}{:02}:{:02}", date.year, date.month,
                     date.day, time.hour, time.minute, time.second, offset < 0 ? '-' : '+',
                     minutes / 60, minutes % 60);
}

/// Whether the value's instant lies on the date that `now` shows.
bool is_on_date_of(const ZonedTime& now, const DateValue& value, const Clock& clock) {
  const auto millis = date_value_to_unix_millis(value, now.zone, clock);
  if (!millis) return false;
  const auto local = zoned_time_from_unix_millis(*millis, now.zone);
  return local && local->date() == now.date();
}

bool in_same_week(CivilDate date, CivilDate today) {
  // Weekdays count from Monday = 1. With today a Wednesday, the coming Sunday gives 4 + 3 - 1 = 6
  // and is in the week; the Monday after gives 7 and is not.
  const std::int64_t days_after_monday = days_between(today, date) + weekday_of(today) - 1;
  return days_after_monday >= 0 && days_after_monday <= 6;
}

std::string date_with_time(const DateValue& value, CivilDate today, const LocaleProfile& locale) {
  const LocalePresentation& presentation = locale.active_presentation();
  const std::string time = format_presentation_pattern(value, presentation.time, locale);
  // Tested before yesterday, today and tomorrow, so a value that asks for its weekday says
  // Wednesday even when that is today.
  if ((value.weekday_only || value.with_weekday) && in_same_week(value.date, today)) {
    return presentation.weekdays[weekday_of(value.date) - 1] + " " + time;
  }
  switch (days_between(today, value.date)) {
    case -1:
      return presentation.yesterday + " " + time;
    case 0:
      return time;
    case 1:
      return presentation.tomorrow + " " + time;
    default:
      return format_presentation_pattern(value, presentation.date_time, locale);
  }
}

const std::string& date_pattern(const DateValue& value, CivilDate today,
                                const LocaleProfile& locale) {
  const LocalePresentation& presentation = locale.active_presentation();
  if (value.display == DateDisplay::MonthYear) return presentation.month_year;
  // Years are compared in the locale's calendar, whose new year may fall on another day than
  // January 1.
  const bool this_year = to_calendar_date(value.date, locale.calendar).year ==
                         to_calendar_date(today, locale.calendar).year;
  // year_omitted outweighs full_date, but a year other than the current one is shown regardless.
  const bool with_year = !this_year || (value.full_date && !value.year_omitted);
  return with_year ? presentation.date : presentation.month_day;
}

}  // namespace

std::string format_date_result(const DateValue& value, const CalculatorConfig& config) {
  const Clock& clock = *config.clock;
  const LocaleProfile& locale = config.locale;
  const LocalePresentation& presentation = locale.active_presentation();
  if (value.iso_output) {
    // If the zone conversion fails, the ordinary forms below are used.
    if (auto text = iso_text(value, clock)) return *text;
  }

  const ZonedTime now = clock.now_in_system_zone();
  const CivilDate today = today_in_value_zone(value, now, clock);
  // The value counts as today by its own date or by the date its instant has in the system's zone.
  if (value.time_if_today && (value.date == today || is_on_date_of(now, value, clock))) {
    return format_presentation_pattern(value, presentation.time, locale);
  }
  const std::string& weekday = presentation.weekdays[weekday_of(value.date) - 1];
  if (value.weekday_only && value.display != DateDisplay::DateTime) return weekday;
  if (value.display == DateDisplay::DateTimeSeconds) {
    return format_presentation_pattern(value, presentation.date_time_seconds, locale);
  }
  if (value.display == DateDisplay::DateTime || value.time_if_today) {
    return date_with_time(value, today, locale);
  }
  const std::string text =
      format_presentation_pattern(value, date_pattern(value, today, locale), locale);
  return value.with_weekday ? weekday + ", " + text : text;
}

Result<std::string> format_date_span(const DateValue& start, CivilDate end,
                                     const LocaleProfile& locale) {
  struct SpanPatterns {
    std::string_view start_in_same_year;
    std::string_view end_in_same_year;
    std::string_view full;
  };
  static constexpr SpanPatterns kPatterns[] = {
      // by date style
      {"MMM d", "MMM d, yyyy", "MMM d, yyyy"},
      {"d MMM", "d MMM yyyy", "d MMM yyyy"},
      {"d. MMM", "d. MMM yyyy", "d. MMM yyyy"},
      {"yyyy MMM d", "MMM d", "yyyy MMM d"},
  };
  // An end of October 1 becomes September 30. The years are compared on this last day, so an end
  // of January 1 still shares the old year.
  const CivilDate last_date = TRY(civil_date_add_days(end, -1));
  const DateValue last{.date = last_date};
  const bool same_year = to_calendar_date(start.date, locale.calendar).year ==
                         to_calendar_date(last.date, locale.calendar).year;
  // The rows must stand in the order of the date_style enum, as its number picks the row. The
  // year-first row leaves the year out of the end, the others out of the start.
  const SpanPatterns& patterns = kPatterns[static_cast<std::size_t>(locale.date_style)];
  return fmt::format(
      "{}\u2009–\u2009{}",
      format_date_pattern(start, same_year ? patterns.start_in_same_year : patterns.full, locale),
      format_date_pattern(last, same_year ? patterns.end_in_same_year : patterns.full, locale));
}

}  // namespace calculator
