// Names of months and weekdays as users type them: in any case, and with a full stop or without.
#include <algorithm>
#include <array>
#include <charconv>
#include <functional>
#include <iterator>

#include "calendar/calendar_system.h"
#include "calendar/calendar_year.h"
#include "locale/locale_profile.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

constexpr std::string_view kEnglishMonths[] = {"january",   "february", "march",    "april",
                                               "may",       "june",     "july",     "august",
                                               "september", "october",  "november", "december"};
constexpr std::string_view kEnglishWeekdays[] = {"monday", "tuesday",  "wednesday", "thursday",
                                                 "friday", "saturday", "sunday"};

struct ShortWeekday {
  std::string_view name;
  Weekday weekday;
};
constexpr ShortWeekday kShortEnglishWeekdays[] = {
    {"mon", 1},  {"tue", 2},   {"tues", 2}, {"wed", 3}, {"thu", 4},
    {"thur", 4}, {"thurs", 4}, {"fri", 5},  {"sat", 6}, {"sun", 7},
};

std::string_view without_full_stops(std::string_view text) {
  return text.substr(0, text.find_last_not_of('.') + 1);
}
std::string normalize(std::string_view text) { return to_lower(without_full_stops(text)); }

/// Whether a stored name, written in any case, is the normalized one.
bool matches(std::string_view name, std::string_view normalized) {
  return is_ascii(name) ? equals_ignoring_case(name, normalized) : to_lower(name) == normalized;
}

/// Position of a name in a list, counted from 1. Abbreviated names may end in a full stop.
std::optional<int> find_name(const std::vector<std::string>& names, std::string_view normalized,
                             bool abbreviated = false) {
  const char first = normalized.empty() ? '\0' : normalized.front();
  const auto found = std::ranges::find_if(names, [&](const std::string& name) {
    // Most names differ in the first letter already.
    const char letter = name.empty() ? '\0' : name.front();
    if (is_ascii_letter(letter) && ascii_lower(letter) != first) return false;
    return matches(abbreviated ? without_full_stops(name) : name, normalized);
  });
  if (found == names.end()) return std::nullopt;
  return static_cast<int>(found - names.begin()) + 1;
}

std::array<const CalendarMonthMap*, 3> calendar_month_names(const LocalePresentation& host) {
  return {&host.calendar_months, &host.calendar_standalone_months, &host.calendar_short_months};
}

/// A month of another calendar than the Gregorian one, found by one of its names.
struct NamedMonth {
  std::string_view code;  // "M05L"
  bool leap_years_only = false;
};
std::optional<NamedMonth> find_calendar_month(const LocaleProfile& locale,
                                              std::string_view normalized) {
  if (!locale.presentation_override) return std::nullopt;
  for (const CalendarMonthMap* months : calendar_month_names(*locale.presentation_override)) {
    for (const auto& [code, names] : *months) {
      if (names.common && matches(*names.common, normalized)) return NamedMonth{code};
      if (names.leap && matches(*names.leap, normalized)) return NamedMonth{code, true};
    }
  }
  return std::nullopt;
}

std::optional<int> month_number(std::string_view code) {
  code.remove_prefix(std::min(code.find_first_not_of('M'), code.size()));
  code = code.substr(0, code.find_last_not_of('L') + 1);
  std::int8_t number = 0;
  const auto [end, error] = std::from_chars(code.data(), code.data() + code.size(), number);
  if (error != std::errc() || end != code.data() + code.size()) return std::nullopt;
  return number;
}

std::optional<Weekday> find_full_weekday(const LocaleProfile& locale, std::string_view normalized) {
  if (const auto weekday = find_name(locale.weekday_names, normalized)) return weekday;
  return weekday_from_name(normalized);
}

/// The year is one that the calendar counts throughout.
Result<CivilDate> date_of_named_month(const LocaleProfile& locale, int year,
                                      std::string_view normalized, int day) {
  if (const auto month = find_calendar_month(locale, normalized)) {
    const CivilDate date = TRY(calendar_date_from_code(locale.calendar, year, month->code, day));
    if (month->leap_years_only && !to_calendar_date(date, locale.calendar).leap_year) {
      return error_unrecognized("calendar date");
    }
    return date;
  }
  const auto month = parse_month_name(locale, normalized);
  if (!month) return error_unrecognized("month");
  return calendar_date_from_fields(CalendarId::Gregorian, year, *month, day);
}

}  // namespace

std::optional<int> month_from_english_name(std::string_view lower_case_word) {
  if (lower_case_word.size() < 3) return std::nullopt;
  if (lower_case_word == "sept") return 9;
  for (std::size_t i = 0; i < std::size(kEnglishMonths); ++i) {
    const std::string_view name = kEnglishMonths[i];
    if (lower_case_word.front() != name.front()) continue;
    if (lower_case_word == name || lower_case_word == name.substr(0, 3)) {
      return static_cast<int>(i) + 1;
    }
  }
  return std::nullopt;
}

std::optional<Weekday> weekday_from_name(std::string_view lower_case_word) {
  const auto* found = std::ranges::find(kEnglishWeekdays, lower_case_word);
  if (found == std::end(kEnglishWeekdays)) return std::nullopt;
  return static_cast<Weekday>(found - kEnglishWeekdays) + 1;
}

std::optional<int> parse_month_name(const LocaleProfile& locale, std::string_view text) {
  const std::string name = normalize(text);
  if (const auto month = find_name(locale.month_names, name)) return month;
  if (locale.presentation_override) {
    const auto standalone = find_name(locale.presentation_override->standalone_months, name);
    const auto short_name = find_name(locale.presentation_override->short_months, name, true);
    if (standalone || short_name) return std::min(standalone.value_or(13), short_name.value_or(13));
  }
  if (const auto month = find_calendar_month(locale, name)) {
    if (const auto number = month_number(month->code)) return number;
  }
  return month_from_english_name(name);
}

std::optional<Weekday> parse_full_weekday_name(const LocaleProfile& locale, std::string_view text) {
  return find_full_weekday(locale, normalize(text));
}

std::optional<Weekday> parse_weekday_name(const LocaleProfile& locale, std::string_view text) {
  const std::string name = normalize(text);
  if (name.empty()) return std::nullopt;
  if (const auto weekday = find_full_weekday(locale, name)) return weekday;
  if (const auto& host = locale.presentation_override) {
    if (const auto weekday = find_name(host->short_weekdays, name, true)) return weekday;
  }
  const auto* found = std::ranges::find(kShortEnglishWeekdays, name, &ShortWeekday::name);
  if (found == std::end(kShortEnglishWeekdays)) return std::nullopt;
  return found->weekday;
}

std::u32string day_and_month_signs(const LocaleProfile& locale) {
  std::u32string signs;
  const auto add = [&signs](std::string_view name) {
    std::ranges::copy_if(utf8_to_characters(name), std::back_inserter(signs),
                         std::not_fn(is_letter));
  };
  std::ranges::for_each(locale.weekday_names, add);
  std::ranges::for_each(locale.month_names, add);
  if (const auto& host = locale.presentation_override) {
    for (const auto* names :
         {&host->short_weekdays, &host->short_months, &host->standalone_months}) {
      std::ranges::for_each(*names, add);
    }
    for (const CalendarMonthMap* months : calendar_month_names(*host)) {
      for (const auto& [code, names] : *months) {
        add(names.common.value_or(""));
        add(names.leap.value_or(""));
      }
    }
  }
  std::ranges::sort(signs);
  signs.erase(std::ranges::unique(signs).begin(), signs.end());
  return signs;
}

CalendarId month_name_calendar(const LocaleProfile& locale, std::string_view name) {
  return find_calendar_month(locale, normalize(name)) ? locale.calendar : CalendarId::Gregorian;
}

Result<CivilDate> month_name_date(const LocaleProfile& locale, int year, std::string_view month,
                                  int day, const Clock& clock) {
  const std::string name = normalize(month);
  const CalendarId calendar = month_name_calendar(locale, name);
  return date_of_named_month(locale, resolve_calendar_year(calendar, year, clock), name, day);
}

Result<CivilDate> next_month_name_date(const LocaleProfile& locale, CivilDate reference,
                                       std::string_view month, int day) {
  constexpr int kYearsWithEveryCommonDate = 8;  // 29 February may be away from 1896 to 1904
  constexpr CivilDate kLastDate{9999, 12, 31};
  const std::string name = normalize(month);
  const CalendarId calendar = month_name_calendar(locale, name);
  const int year = to_calendar_date(reference, calendar).year;

  const Result<CivilDate> this_year = date_of_named_month(locale, year, name, day);
  if (this_year && *this_year >= reference) return this_year;

  // A leap month may be away for decades; any other date that does not come soon never comes.
  const auto named = find_calendar_month(locale, name);
  const bool rare =
      named && (named->leap_years_only || named->code.ends_with('L')) && day >= 1 && day <= 30;
  const int last_year = this_year || rare ? to_calendar_date(kLastDate, calendar).year
                                          : year + kYearsWithEveryCommonDate;
  const auto leap_month =
      named && named->code.ends_with('L') ? month_number(named->code) : std::nullopt;
  for (int next = year + 1; next <= last_year; ++next) {
    if (leap_month) next = skip_to_leap_month(calendar, next, *leap_month, day, 1);
    if (const auto date = date_of_named_month(locale, next, name, day)) return date;
  }
  if (!this_year && !rare) return this_year;
  return error_out_of_range();
}

}  // namespace calculator
