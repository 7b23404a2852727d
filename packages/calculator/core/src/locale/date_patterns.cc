// Dates written with the two kinds of patterns: "{month} {day}" of presentations, and the letters
// "MMM d" that users type.
#include <algorithm>
#include <iterator>

#include <fmt/format.h>

#include "calendar/calendar_system.h"
#include "locale/locale_profile.h"
#include "text/ascii.h"

namespace calculator {
namespace {

/// What patterns ask of a date.
struct PatternDate {
  // Works out once what the placeholders and letters share. The whole pattern is searched for the
  // era beforehand, because the year may be written before it. A date without a time of day gets
  // the default TimeOfDay.
  PatternDate(const DateValue& value, std::string_view pattern, const LocaleProfile& locale)
      : value(value),
        with_era(pattern.contains("{era}")),
        locale(locale),
        date(to_calendar_date(value.date, locale.calendar)),
        time(value.time_of_day.value_or(TimeOfDay{})),
        weekday(weekday_of(value.date)) {}

  // This and the locale are references, so a PatternDate must not outlive the arguments of the
  // function that makes it.
  const DateValue& value;
  bool with_era;
  const LocaleProfile& locale;
  CalendarDate date;
  TimeOfDay time;
  Weekday weekday;

  // An empty era marks a calendar that counts in cycles.
  bool in_cycles() const { return date.era.empty(); }
  /// Calendars that count years in cycles show the Gregorian year. Those before year 1 are counted
  /// backwards only where the era tells.
  int shown_year() const {
    // The Gregorian year -43 shows as 44 where the pattern has {era}, and as -43 where it has not.
    return in_cycles() || (date.year < 1 && !with_era) ? date.year : date.year_of_era;
  }
  // Hours 0 and 12 both give 12, and 13 gives 1.
  int hour_of_twelve() const { return time.hour % 12 == 0 ? 12 : time.hour % 12; }
};

/// The month's name in years of this length.
std::optional<std::string> calendar_month_name(const CalendarMonthMap& months,
                                               const CalendarDate& date) {
  const auto names = months.find(date.month_code.text());
  if (names == months.end()) return std::nullopt;
  // A leap year takes its own name just where the map has one, otherwise the common name. A code
  // that isn't in the map gives nothing, and callers then look the month up by its position.
  return date.leap_year && names->second.leap ? names->second.leap : names->second.common;
}

/// The name at a position counted from 1; nothing past the end, where some calendars have a month.
std::optional<std::string> name_at(const std::vector<std::string>& names, int position) {
  // The position must be at least 1; just the upper end is checked.
  if (static_cast<std::size_t>(position) > names.size()) return std::nullopt;
  return names[position - 1];
}

std::string two_digits(int number) { return fmt::format("{:02}", number); }

struct Placeholder {
  std::string_view name;
  std::string (*text)(const PatternDate&, const LocalePresentation&);
};
// The lambdas capture nothing, so they convert to plain function pointers and the table can be
// constexpr. A new placeholder needs just an entry here.
constexpr Placeholder kPlaceholders[] = {
    {"yearName",
     [](const PatternDate& d, const LocalePresentation& presentation) -> std::string {
       if (!d.in_cycles()) return "";
       // The names are keyed by the year in decimal digits. A year without a name leaves the
       // placeholder empty.
       const auto name = presentation.year_names.find(std::to_string(d.date.year_of_era));
       return name == presentation.year_names.end() ? "" : name->second;
     }},
    {"year", [](const PatternDate& d, auto&) { return std::to_string(d.shown_year()); }},
    {"relatedYear", [](const PatternDate& d, auto&) { return std::to_string(d.date.year); }},
    {"month",
     [](const PatternDate& d, const LocalePresentation& presentation) {
       // A month that stands with a year alone has its own names, since some languages inflect the
       // month beside a day. If the chosen map lacks the month, the plain list is asked by
       // position, and past its end the text is empty.
       const auto& months = d.value.display == DateDisplay::MonthYear
                                ? presentation.calendar_month_year_months
                                : presentation.calendar_months;
       if (auto name = calendar_month_name(months, d.date)) return *name;
       return name_at(presentation.months, d.date.month).value_or("");
     }},
    {"day", [](const PatternDate& d, auto&) { return std::to_string(d.date.day); }},
    {"weekday",
     [](const PatternDate& d, const LocalePresentation& p) { return p.weekdays[d.weekday - 1]; }},
    {"hour",
     [](const PatternDate& d, const LocalePresentation& presentation) {
       // Midnight stays 0 under "h11", becomes 12 under "h12" and 24 under "h24"; 23 becomes 11
       // under the first two. Any other cycle keeps 0 to 23.
       int hour = d.time.hour;
       if (presentation.hour_cycle == "h11") hour %= 12;
       if (presentation.hour_cycle == "h12") hour = d.hour_of_twelve();
       if (presentation.hour_cycle == "h24" && hour == 0) hour = 24;
       return presentation.pad_hour ? two_digits(hour) : std::to_string(hour);
     }},
    {"minute", [](const PatternDate& d, auto&) { return two_digits(d.time.minute); }},
    {"second", [](const PatternDate& d, auto&) { return two_digits(d.time.second); }},
    {"dayPeriod",
     [](const PatternDate& d, const LocalePresentation& p) { return p.day_periods[d.time.hour]; }},
    {"era",
     [](const PatternDate& d, const LocalePresentation& presentation) {
       const auto name = presentation.eras.find(d.date.era);
       // An era without a name shows its code.
       return name == presentation.eras.end() ? std::string(d.date.era) : name->second;
     }},
};

std::string month_letters(const PatternDate& d, int count) {
  static constexpr std::string_view kShortMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                      "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const auto& presentation = d.locale.presentation_override;
  const int month = d.date.month;
  std::optional<std::string> name;
  // One or two letters give the number, padded to their count: May is "5" for "M" and "05" for
  // "MM".
  if (count < 3) return fmt::format("{:0{}}", month, count);
  if (count == 3) {
    // The calendar's own names come first, found by month code, then the locale's list by
    // position, then English.
    if (presentation) name = calendar_month_name(presentation->calendar_short_months, d.date);
    if (presentation && !name) name = name_at(presentation->short_months, month);
    // The English list has twelve names, so a thirteenth month is held to the last of them to stay
    // in bounds.
    return name.value_or(std::string(kShortMonths[std::min(month, 12) - 1]));
  }
  if (presentation) name = calendar_month_name(presentation->calendar_months, d.date);
  if (!name) name = name_at(d.locale.month_names, month);
  // The long form has no English names to fall back on; a month past the end of the list shows its
  // number.
  return name.value_or(std::to_string(month));
}

std::string weekday_letters(const PatternDate& d, int count) {
  static constexpr std::string_view kShortWeekdays[] = {"Mon", "Tue", "Wed", "Thu",
                                                        "Fri", "Sat", "Sun"};
  // Weekdays count from 1, which is Monday, as the order of the names shows.
  const std::size_t index = d.weekday - 1;
  // One to three letters all give the short name.
  if (count > 3) return d.locale.weekday_names[index];
  const auto& presentation = d.locale.presentation_override;
  return presentation ? presentation->short_weekdays[index] : std::string(kShortWeekdays[index]);
}

/// A run of one letter, whose length chooses the form; nothing for letters without a meaning.
std::optional<std::string> letters_text(const PatternDate& d, char letter, int count) {
  // The count is a least width: "dd" turns 5 into "05", while "d" leaves 15 whole.
  const auto padded = [count](int number) { return fmt::format("{:0{}}", number, count); };
  const auto& presentation = d.locale.presentation_override;
  switch (letter) {
    case 'y':
      // Two letters give the last two digits. The remainder of a negative year is negative in C++,
      // so 100 is added and the remainder taken again: -5 gives 95, and 2005 gives "05". Other
      // counts show the whole year.
      return padded(count == 2 ? (d.shown_year() % 100 + 100) % 100 : d.shown_year());
    case 'M':
      return month_letters(d, count);
    case 'd':
      return padded(d.date.day);
    case 'E':
      return weekday_letters(d, count);
    case 'a':
      // The periods are indexed by the hour from 0 to 23, so the list needs an entry for each.
      if (presentation) return presentation->day_periods[d.time.hour];
      return d.time.hour < 12 ? "AM" : "PM";
    case 'h':
      return padded(d.hour_of_twelve());
    case 'H':
      return padded(d.time.hour);
    case 'm':
      return padded(d.time.minute);
    case 's':
      return padded(d.time.second);
    default:
      return std::nullopt;
  }
}

}  // namespace

std::string format_presentation_pattern(const DateValue& date, std::string_view pattern,
                                        const LocaleProfile& locale) {
  const PatternDate parts(date, pattern, locale);
  std::string text;
  while (!pattern.empty()) {
    // A brace that is never closed leaves the end at npos, and then no placeholder is looked for.
    const std::size_t end = pattern.starts_with('{') ? pattern.find('}') : std::string_view::npos;
    const auto* placeholder =
        end == std::string_view::npos
            ? std::end(kPlaceholders)
            : std::ranges::find(kPlaceholders, pattern.substr(1, end - 1), &Placeholder::name);
    if (placeholder == std::end(kPlaceholders)) {
      // Just one character is copied, so a placeholder may begin right after a stray brace:
      // "{{day}" gives "{" and then the day.
      text += pattern.front();
      pattern.remove_prefix(1);
    } else {
      text += placeholder->text(parts, locale.active_presentation());
      pattern.remove_prefix(end + 1);
    }
  }
  // The digits are localized in one pass at the end, so those written in the pattern itself go
  // through it too.
  return localize_digits(locale, std::move(text));
}

std::string format_date_pattern(const DateValue& date, std::string_view pattern,
                                const LocaleProfile& locale) {
  const PatternDate parts(date, pattern, locale);
  // People write "mm/dd/yyyy" too. Minutes are those of a time, or follow the hours.
  const bool has_minutes = date.has_time() && pattern.find_first_of("dy") == pattern.npos;
  bool after_hours = false;
  std::string text;
  while (!pattern.empty()) {
    char letter = pattern.front();
    // The length of the run; a run that reaches the end of the pattern has no next character, and
    // npos is cut to what remains.
    const std::size_t count = std::min(pattern.find_first_not_of(letter), pattern.size());
    // In "mm/dd/yyyy" the run becomes the month. In "yyyy-MM-dd HH:mm" it follows the hours and
    // stays minutes, although the pattern has a date.
    if (letter == 'm' && !has_minutes && !after_hours) letter = 'M';
    // Set after the test above, which needs to know about the run before this one. Colons and
    // spaces leave the flag alone, so the "mm" of "HH:mm" still counts as following the hours.
    if (is_ascii_letter(letter)) after_hours = letter == 'h' || letter == 'H';
    const auto run = letters_text(parts, letter, static_cast<int>(count));
    // A run without a meaning, such as separators or other letters, is copied whole.
    text += run ? std::string_view(*run) : pattern.substr(0, count);
    pattern.remove_prefix(count);
  }
  return localize_digits(locale, std::move(text));
}

}  // namespace calculator
