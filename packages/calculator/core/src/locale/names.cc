// Names of months and weekdays as users type them: in any case, and with a full stop or without.
#include <algorithm>
#include <charconv>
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
  // For a text of nothing but full stops the search gives npos, and npos + 1 wraps to 0, so the
  // result is empty. Full stops inside stay: "ม.ค." becomes "ม.ค".
  return text.substr(0, text.find_last_not_of('.') + 1);
}
std::string normalize(std::string_view text) { return to_lower(without_full_stops(text)); }

/// What the map holds for a normalized name; null for an unknown one.
template <class Value>
const Value* find_name(const std::map<std::string, Value, std::less<>>& names,
                       std::string_view normalized) {
  const auto found = names.find(normalized);
  return found != names.end() ? &found->second : nullptr;
}

/// Adds names to the maps. Of equal ones the first stays.
class NameFolder {
 public:
  template <class Value>
  void add(std::map<std::string, Value, std::less<>>& map, std::string_view name, Value value) {
    std::string normalized = normalize(name);
    if (!normalized.empty()) map.try_emplace(std::move(normalized), std::move(value));
    // Takes the name as given, so the final full stop that normalize removes still counts as a
    // sign.
    add_signs(name);
  }
  template <class Value>
  void add(std::map<std::string, Value, std::less<>>& map, const std::vector<std::string>& list) {
    // The place in the list is the value, counted from 1: January and Monday are both 1.
    for (std::size_t i = 0; i < list.size(); ++i) add(map, list[i], static_cast<Value>(i + 1));
  }
  /// For names that the line is searched for as a whole.
  void add_to_search(std::string_view name) {
    std::u32string folded = utf8_to_characters(name);
    std::ranges::transform(folded, folded.begin(), [](char32_t c) { return to_lower(c); });
    if (!std::ranges::all_of(folded, is_letter)) names.with_signs.push_back(std::move(folded));
  }

  CalendarNames names;

 private:
  void add_signs(std::string_view name) {
    for (const char32_t character : utf8_to_characters(name)) {
      if (!is_letter(character) && !names.signs.contains(character)) names.signs += character;
    }
  }
};

/// Names such as "Adar I" are two words, which the parser joins.
bool has_more_than_spaces(std::string_view name) {
  return std::ranges::any_of(utf8_to_characters(name),
                             [](char32_t c) { return c != U' ' && !is_letter(c); });
}

void fold_calendar_months(const LocalePresentation& host, NameFolder& folder) {
  const auto add = [&](const std::optional<std::string>& name, CalendarMonth month) {
    if (!name) return;
    folder.add(folder.names.calendar_months, *name, std::move(month));
    if (has_more_than_spaces(*name)) folder.add_to_search(*name);
  };
  // The order sets precedence, since the first of equal names stays: a standalone or short form
  // cannot change what a full name means.
  for (const CalendarMonthMap* months :
       {&host.calendar_months, &host.calendar_standalone_months, &host.calendar_short_months}) {
    for (const auto& [code, names] : *months) {
      add(names.common, {code});
      // With "Adar" and "Adar II" for M06, "adar" is entered without a limit and "adar ii" for
      // leap years only. Where both names are equal the common entry stays, so the name has no
      // limit.
      add(names.leap, {code, true});
    }
  }
}

const CalendarMonth* find_calendar_month(const LocaleProfile& locale, std::string_view normalized) {
  return find_name(locale.names.calendar_months, normalized);
}

// Reads "M05L" as "05" and so as 5, the same number as for M05: the leap mark is lost here. A
// number above 127, the most that int8_t holds, or left-over characters give nothing.
std::optional<int> month_number(std::string_view code) {
  code.remove_prefix(std::min(code.find_first_not_of('M'), code.size()));
  code = code.substr(0, code.find_last_not_of('L') + 1);
  std::int8_t number = 0;
  const auto [end, error] = std::from_chars(code.data(), code.data() + code.size(), number);
  if (error != std::errc() || end != code.data() + code.size()) return std::nullopt;
  return number;
}

std::optional<Weekday> find_full_weekday(const LocaleProfile& locale, std::string_view normalized) {
  if (const Weekday* weekday = find_name(locale.names.weekdays, normalized)) return *weekday;
  return weekday_from_name(normalized);
}

/// The year is one that the calendar counts throughout.
Result<CivilDate> date_of_named_month(const LocaleProfile& locale, int year,
                                      std::string_view normalized, int day) {
  if (const auto month = find_calendar_month(locale, normalized)) {
    const CivilDate date = TRY(calendar_date_from_code(locale.calendar, year, month->code, day));
    // The month may exist in a common year, but not under this name: "Adar II" is refused in 5786,
    // where M06 is plain "Adar".
    if (month->leap_years_only && !to_calendar_date(date, locale.calendar).leap_year) {
      return error_unrecognized("calendar date");
    }
    return date;
  }
  // Names outside the host's calendar lists count as Gregorian months, whatever calendar the
  // locale has, so the year passed in must be Gregorian too.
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

// Looks in the locale's month names, then among the host's calendar months, whose code gives the
// number, then in English. "Adar I" with code M05L gives 5.
std::optional<int> parse_month_name(const LocaleProfile& locale, std::string_view text) {
  const std::string name = normalize(text);
  if (const int* month = find_name(locale.names.months, name)) return *month;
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
  // This map is filled from the host alone; without a host the English list below decides.
  if (const Weekday* weekday = find_name(locale.names.short_weekdays, name)) return *weekday;
  const auto* found = std::ranges::find(kShortEnglishWeekdays, name, &ShortWeekday::name);
  if (found == std::end(kShortEnglishWeekdays)) return std::nullopt;
  return found->weekday;
}

// The order of the calls is precedence, as the first of equal names stays: the locale's own lists
// go in before the host's. Reads presentation_override but not presentation, so the latter need
// not be built yet.
CalendarNames fold_names(const LocaleProfile& locale) {
  NameFolder folder;
  CalendarNames& names = folder.names;
  folder.add(names.months, locale.month_names);
  folder.add(names.weekdays, locale.weekday_names);
  std::ranges::for_each(locale.weekday_names, [&](auto& name) { folder.add_to_search(name); });
  if (const auto& host = locale.presentation_override) {
    folder.add(names.months, host->standalone_months);
    folder.add(names.months, host->short_months);
    folder.add(names.short_weekdays, host->short_weekdays);
    for (const auto* list : {&host->short_weekdays, &host->short_months}) {
      std::ranges::for_each(*list, [&](auto& name) { folder.add_to_search(name); });
    }
    fold_calendar_months(*host, folder);
  }
  // A plain return would copy the maps, because a member of a local object is not moved by itself.
  return std::move(folder.names);
}

CalendarId month_name_calendar(const LocaleProfile& locale, std::string_view name) {
  return find_calendar_month(locale, normalize(name)) ? locale.calendar : CalendarId::Gregorian;
}

Result<CivilDate> month_name_date(const LocaleProfile& locale, int year, std::string_view month,
                                  int day, const Clock& clock) {
  const std::string name = normalize(month);
  const CalendarId calendar = month_name_calendar(locale, name);
  // The name decides how the year is read: a Gregorian month goes through gregorian_year, which
  // also gets the locale's calendar, and a month of another calendar through
  // resolve_calendar_year.
  const int meant = calendar == CalendarId::Gregorian
                        ? gregorian_year(locale.calendar, year, clock)
                        : resolve_calendar_year(calendar, year, clock);
  return date_of_named_month(locale, meant, name, day);
}

Result<CivilDate> next_month_name_date(const LocaleProfile& locale, CivilDate reference,
                                       std::string_view month, int day) {
  constexpr int kYearsWithEveryCommonDate = 8;  // 29 February may be away from 1896 to 1904
  constexpr int kYearsWithEveryLeapDate = 100;  // of months that only leap years have
  constexpr CivilDate kLastDate{9999, 12, 31};
  const std::string name = normalize(month);
  const CalendarId calendar = month_name_calendar(locale, name);
  const int year = to_calendar_date(reference, calendar).year;

  const Result<CivilDate> this_year = date_of_named_month(locale, year, name, day);
  // The reference day itself counts. From 10 June 2026, "June" 10 gives that same day, while
  // "March" 5 is past and the loop finds it in 2027.
  if (this_year && *this_year >= reference) return this_year;

  // A leap month may be away for thousands of years; any other date that does not come soon never
  // comes.
  const auto named = find_calendar_month(locale, name);
  // A day outside 1 to 30 does not count as rare, so it gets the short search and then the error
  // of the first attempt.
  const bool rare =
      named && (named->leap_years_only || named->code.ends_with('L')) && day >= 1 && day <= 30;
  const auto leap_month =
      rare && named->code.ends_with('L') ? month_number(named->code) : std::nullopt;
  // A date that exists this year but is past, and a month with an "L" code, are searched for up to
  // the end of 9999. Otherwise the limit is near: from 5786 it is 5794, or 5886 for a leap-year
  // name such as "Adar II".
  const int last_year = this_year || leap_month
                            ? to_calendar_date(kLastDate, calendar).year
                            : year + (rare ? kYearsWithEveryLeapDate : kYearsWithEveryCommonDate);
  for (int next = year + 1; next <= last_year; ++next) {
    // Moves the loop variable itself, so the years passed over are not tried one by one.
    if (leap_month) next = skip_to_leap_month(calendar, next, *leap_month, day, 1);
    // A later year of the same calendar begins after the reference, so no comparison is needed
    // here.
    if (const auto date = date_of_named_month(locale, next, name, day)) return date;
  }
  // A date such as 30 February failed this year and in the eight years that follow, so the first
  // error is the one to report. Out of range is left for rare dates and for those that exist this
  // year but have no later day within the limit.
  if (!this_year && !rare) return this_year;
  return error_out_of_range();
}

}  // namespace calculator
