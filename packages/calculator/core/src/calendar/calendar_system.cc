/*
 * Converts dates between the Gregorian calendar and others, and adds, counts and searches in those
 * calendars' months and years. Both directions go through epoch day numbers: place_in_year finds
 * the calendar year that holds a day and takes off its month lengths, and checked_date adds them
 * up again. A month is known by its place within one CalendarYear and by its code across years, so
 * code that changes the year must carry the month over by code. The tables are constant, and
 * functions that depend on today take a Clock.
 */
#include "calendar/calendar_system.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "calendar/calendar_year.h"

namespace calculator {
namespace {

struct Identifier {
  std::string_view text;
  CalendarId calendar;
};
constexpr Identifier kIdentifiers[] = {
    {"buddhist", CalendarId::Buddhist},
    {"chinese", CalendarId::Chinese},
    {"coptic", CalendarId::Coptic},
    {"dangi", CalendarId::Korean},
    {"ethiopic", CalendarId::Ethiopic},
    {"ethioaa", CalendarId::EthiopicFromCreation},
    {"hebrew", CalendarId::Hebrew},
    {"indian", CalendarId::Indian},
    {"islamic-civil", CalendarId::IslamicCivil},
    {"islamic", CalendarId::IslamicSighted},
    {"islamic-rgsa", CalendarId::IslamicSighted},
    {"islamic-tbla", CalendarId::IslamicAstronomical},
    {"islamic-umalqura", CalendarId::UmmAlQura},
    {"iso8601", CalendarId::Iso},
    {"japanese", CalendarId::Japanese},
    {"persian", CalendarId::Persian},
    {"roc", CalendarId::Roc},
};

/// The era of the years from 1 on, and of those before, which count backwards.
struct Eras {
  CalendarId calendar;
  std::string_view code;
  std::string_view before = {};
};
// era_year dereferences its lookup here unchecked, so a calendar without a row must be handled
// before it, as Chinese and Korean are. Japanese needs its row for dates before Meiji.
constexpr Eras kEras[] = {
    {CalendarId::Buddhist, "be"},
    {CalendarId::Coptic, "am"},
    {CalendarId::Ethiopic, "am"},
    {CalendarId::EthiopicFromCreation, "aa"},
    {CalendarId::Gregorian, "ce", "bce"},
    {CalendarId::Hebrew, "am"},
    {CalendarId::Indian, "shaka"},
    {CalendarId::IslamicCivil, "ah", "bh"},
    {CalendarId::IslamicSighted, "ah", "bh"},
    {CalendarId::IslamicAstronomical, "ah", "bh"},
    {CalendarId::UmmAlQura, "ah", "bh"},
    {CalendarId::Iso, "ce", "bce"},
    {CalendarId::Japanese, "ce", "bce"},
    {CalendarId::Persian, "ap"},
    {CalendarId::Roc, "roc", "broc"},
};

struct JapaneseEra {
  CivilDate start;
  std::string_view code;
};
// Newest first, since era_year takes the first era that has begun by the date.
constexpr JapaneseEra kJapaneseEras[] = {
    {{2019, 5, 1}, "reiwa"},   {{1989, 1, 8}, "heisei"},  {{1926, 12, 25}, "showa"},
    {{1912, 7, 30}, "taisho"}, {{1868, 10, 23}, "meiji"},
};

struct EraYear {
  std::string_view era;
  int year;
};

// Needs the date as well as the year because Japanese eras change within a year: 7 January 1989 is
// Showa 64, the next day Heisei 1.
EraYear era_year(CalendarId calendar, int year, CivilDate date) {
  if (calendar == CalendarId::Chinese || calendar == CalendarId::Korean) {
    // For 1984, 1980 modulo 60 is 0, which gives 1; 2024 gives 41.
    return {{}, static_cast<int>(modulo(year - 4, 60)) + 1};
  }
  if (calendar == CalendarId::Japanese) {
    for (const JapaneseEra& era : kJapaneseEras) {
      if (date >= era.start) return {era.code, year - era.start.year + 1};
    }
  }
  // Ethiopians count the years before year 1 from the creation of the world.
  if (calendar == CalendarId::Ethiopic && year < 1) return {"aa", year + 5500};
  const Eras& eras = *std::ranges::find(kEras, calendar, &Eras::calendar);
  // These eras have no year 0: year 0 becomes 1 and year -1 becomes 2 of the earlier era.
  if (year < 1 && !eras.before.empty()) return {eras.before, 1 - year};
  return {eras.code, year};
}

// The leap month shares its number with the month before it, so from its place on, numbers are one
// less than places. With leap_month 6, places 5, 6 and 7 are M05, M05L and M06.
MonthCode month_code(const CalendarYear& year, int month) {
  const bool after_leap_month = year.leap_month != 0 && month >= year.leap_month;
  return {static_cast<std::uint8_t>(month - after_leap_month), month == year.leap_month};
}

/// The place of a month in a year; nothing when the year lacks it.
std::optional<int> month_place(const CalendarYear& year, MonthCode code) {
  const int place =
      code.number + (code.leap || (year.leap_month != 0 && code.number >= year.leap_month));
  // Converting back catches a leap code that the year lacks: without a leap month M05L also gives
  // place 6, but that place is M06.
  if (place < 1 || place > year.months || month_code(year, place) != code) return std::nullopt;
  return place;
}

/// As above; a leap month that the year lacks is the month in which people keep its days.
int nearest_month_place(CalendarId calendar, const CalendarYear& year, MonthCode code) {
  if (auto place = month_place(year, code)) return *place;
  const bool next_month = calendar == CalendarId::Hebrew;  // Adar I becomes Adar
  // Dereferenced unchecked, so the ordinary month must exist in the year. The Chinese M04L falls
  // back to M04, the Hebrew M05L to M06.
  return *month_place(year, {static_cast<std::uint8_t>(code.number + next_month), false});
}

/// Nothing unless the text is "M", two digits and perhaps "L".
std::optional<MonthCode> parse_month_code(std::string_view text) {
  const bool leap = text.ends_with('L');
  if (leap) text.remove_suffix(1);
  if (text.size() != 3 || text[0] != 'M') return std::nullopt;
  const int tens = text[1] - '0';
  const int ones = text[2] - '0';
  if (tens < 0 || tens > 9 || ones < 0 || ones > 9) return std::nullopt;
  return MonthCode{static_cast<std::uint8_t>(tens * 10 + ones), leap};
}

// Returns an epoch day. A month one past the last gives the first day of the next year, which the
// loop in add_months relies on.
std::int64_t month_start(const CalendarYear& year, int month) {
  std::int64_t day = year.first_day;
  for (int i = 0; i < month - 1; ++i) day += year.month_lengths[i];
  return day;
}

/// Whether a year of any calendar can hold dates of the Gregorian years -9999 to 9999.
bool is_reachable_year(std::int64_t year) { return year > -12000 && year < 16000; }

struct MonthOfYear {
  NumberedYear year;
  int month;
};

constexpr double kMeanMonth = 29.530588861;

/// Leap months count like any other.
Result<MonthOfYear> add_months(CalendarId calendar, const MonthOfYear& start, std::int64_t months) {
  // Reachable years span 28000 with at most 13 months each, so a larger step must leave the range.
  // Refusing it first also keeps the arithmetic below from overflowing.
  constexpr std::int64_t kFartherThanAnyDate = 13 * 28000;
  if (months < -kFartherThanAnyDate || months > kFartherThanAnyDate) return error_out_of_range();
  if (months == 0) return start;
  const int each_year = months_each_year(calendar);
  if (each_year != 0) {
    // Counts months from year 0, so a step can cross years either way. With 12 a year, month 1 of
    // 2020 less 1 gives 24239, which splits into year 2019 and month 11 from 0, the twelfth.
    const std::int64_t index =
        std::int64_t{start.year.number} * each_year + start.month - 1 + months;
    // The remainder takes the sign of the index, so it is made non-negative for years below 0:
    // with 12 a year, index -1 gives month 11 of year -1.
    const std::int64_t month = (index % each_year + each_year) % each_year;
    const std::int64_t year = (index - month) / each_year;
    if (!is_reachable_year(year)) return error_out_of_range();
    const int number = static_cast<int>(year);
    return MonthOfYear{{number, calendar_year(calendar, number)}, static_cast<int>(month) + 1};
  }
  // Months that follow the moon never stray more than a few days from its mean pace.
  const std::int64_t middle = month_start(start.year.year, start.month) + 15 +
                              std::llround(static_cast<double>(months) * kMeanMonth);
  if (!is_reachable_year(1970 + middle / 366)) return error_out_of_range();
  // Aiming at the middle of the month leaves about two weeks on either side, so an estimate a few
  // days off still finds the right month.
  const NumberedYear year = calendar_year_at(calendar, middle);
  int month = 1;
  while (middle >= month_start(year.year, month + 1)) ++month;
  return MonthOfYear{year, month};
}

struct PlaceInYear {
  MonthOfYear month;
  int day;
};

PlaceInYear place_in_year(CalendarId calendar, CivilDate date) {
  const std::int64_t number = epoch_days(date);
  const NumberedYear year = calendar_year_at(calendar, number);
  // Starts as the day of the year; the loop takes off whole months until the rest fits. Day 32,
  // after a first month of 31 days, becomes day 1 of month 2.
  int day = static_cast<int>(number - year.year.first_day) + 1;
  int month = 1;
  while (day > year.year.month_lengths[month - 1]) day -= year.year.month_lengths[month++ - 1];
  return {{year, month}, day};
}

// The month is optional so that calendar_date_from_code can pass on what month_place found. It is
// tested before the day because it indexes month_lengths.
Result<CivilDate> checked_date(const CalendarYear& year, std::optional<int> month, int day) {
  if (!month || *month < 1 || *month > year.months || day < 1 ||
      day > year.month_lengths[*month - 1]) {
    return error_unrecognized("calendar date");
  }
  return civil_date_from_epoch_days(month_start(year, *month) + day - 1);
}

/// The date in the first year, from the reference's on in steps of 1 or -1, in which it exists and
/// does not lie on the wrong side of the reference.
Result<DateValue> search_year(DateValue value, CivilDate reference, int step) {
  constexpr CivilDate kFirst{-9999, 1, 1};
  constexpr CivilDate kLast{9999, 12, 31};
  const CalendarId calendar = value.calendar;
  // A month's last day moves with the first day after it: 28 February may become the 29th.
  const int after = value.ends_period ? 1 : 0;
  // A period ending on 28 February 2023 is searched for as 1 March; in 2024, one day less gives 29
  // February. The reference moves by the same day, so the comparison is unaffected.
  const CalendarDate wanted =
      to_calendar_date(TRY(civil_date_add_days(value.date, after)), calendar);
  reference = TRY(civil_date_add_days(reference, after));
  const std::string code = wanted.month_code.text();
  const int end = to_calendar_date(step < 0 ? kFirst : kLast, calendar).year;
  for (int year = to_calendar_date(reference, calendar).year; (end - year) * step >= 0;
       year += step) {
    if (wanted.month_code.leap) {
      year = skip_to_leap_month(calendar, year, wanted.month_code.number, wanted.day, step);
    }
    const auto date = calendar_date_from_code(calendar, year, code, wanted.day);
    if (date && (step < 0 ? *date <= reference : *date >= reference)) {
      value.date = TRY(civil_date_add_days(*date, -after));
      return value;
    }
  }
  return error_out_of_range();
}

/// Whether the months are those of the Gregorian calendar, and the years are not.
bool has_only_other_years(CalendarId calendar) {
  return calendar == CalendarId::Buddhist || calendar == CalendarId::Roc;
}

}  // namespace

CalendarId calendar_kind_from_identifier(std::string_view identifier) {
  const auto* row = std::ranges::find(kIdentifiers, identifier, &Identifier::text);
  return row == std::end(kIdentifiers) ? CalendarId::Gregorian : row->calendar;
}

std::string MonthCode::text() const { return fmt::format("M{:02}{}", number, leap ? "L" : ""); }

CalendarDate to_calendar_date(CivilDate date, CalendarId calendar) {
  const auto [month, day] = place_in_year(calendar, date);
  const auto& [number, year] = month.year;
  const auto [era, year_of_era] = era_year(calendar, number, date);
  return {.year = number,
          .month = month.month,
          .month_code = month_code(year, month.month),
          .day = day,
          .leap_year = year.leap,
          .era = era,
          .year_of_era = year_of_era,
          .day_of_year = static_cast<int>(epoch_days(date) - year.first_day) + 1,
          .days_in_month = year.month_lengths[month.month - 1],
          .days_in_year = year.length()};
}

Result<CivilDate> calendar_date_from_fields(CalendarId calendar, int year, int month, int day) {
  if (month < 0 || day < 0 || !is_reachable_year(year)) return error_out_of_range();
  return checked_date(calendar_year(calendar, year), month, day);
}

Result<CivilDate> calendar_date_from_code(CalendarId calendar, int year, std::string_view code,
                                          int day) {
  if (day < 0 || !is_reachable_year(year)) return error_out_of_range();
  const auto parsed = parse_month_code(code);
  const CalendarYear shape = calendar_year(calendar, year);
  return checked_date(shape, parsed ? month_place(shape, *parsed) : std::nullopt, day);
}

Result<CivilDate> calendar_date_in(CalendarId calendar, int year, int month, const Clock& clock) {
  return calendar_date_from_fields(calendar, resolve_calendar_year(calendar, year, clock), month,
                                   1);
}

Result<CivilDate> add_calendar_years_months(CivilDate date, CalendarId calendar, std::int64_t years,
                                            std::int64_t months) {
  auto [month, day] = place_in_year(calendar, date);
  if (years != 0) {
    constexpr std::int64_t kMost = 28000;
    if (years < -kMost || years > kMost) return error_out_of_range();
    const std::int64_t year = month.year.number + years;
    if (!is_reachable_year(year)) return error_out_of_range();
    // Must be read before the year is replaced, since it depends on the old year's leap month.
    const MonthCode code = month_code(month.year.year, month.month);
    month.year.number = static_cast<int>(year);
    month.year.year = calendar_year(calendar, month.year.number);
    month.month = nearest_month_place(calendar, month.year.year, code);
  }
  const MonthOfYear target = TRY(add_months(calendar, month, months));
  const CalendarYear& year = target.year.year;
  // The day is shortened only after both steps: 29 February 2020 plus 1 year and 36 months is 29
  // February 2024, although 2021 lacks that day.
  return checked_date(year, target.month, std::min<int>(day, year.month_lengths[target.month - 1]));
}

std::int64_t calendar_months_between(CivilDate from, CivilDate to, CalendarId calendar) {
  const PlaceInYear start = place_in_year(calendar, from);
  const PlaceInYear end = place_in_year(calendar, to);
  const int each_year = months_each_year(calendar);
  std::int64_t months = 0;
  if (each_year != 0) {
    months = std::int64_t{each_year} * (end.month.year.number - start.month.year.number) +
             end.month.month - start.month.month;
  } else {
    // Both ends are first days of months, so rounding absorbs the uneven lengths: 59 days are
    // about 1.998 mean months, so 2.
    const std::int64_t days = month_start(end.month.year.year, end.month.month) -
                              month_start(start.month.year.year, start.month.month);
    months = std::llround(static_cast<double>(days) / kMeanMonth);
  }
  // An incomplete last month is dropped towards zero: 20 March to 10 May gives 2, then 1, and the
  // reverse gives -2, then -1.
  if (months > 0 && end.day < start.day) return months - 1;
  if (months < 0 && end.day > start.day) return months + 1;
  return months;
}

std::int64_t calendar_years_between(CivilDate from, CivilDate to, CalendarId calendar) {
  const PlaceInYear start = place_in_year(calendar, from);
  const PlaceInYear end = place_in_year(calendar, to);
  const int years = end.month.year.number - start.month.year.number;
  const int anniversary = nearest_month_place(calendar, end.month.year.year,
                                              month_code(start.month.year.year, start.month.month));
  // Compares month first, then day. From 10 May 2020 to 9 May 2023 the years differ by 3, but (5,
  // 9) comes before (5, 10), so 2 are whole.
  const auto reached = std::pair(end.month.month, end.day) <=> std::pair(anniversary, start.day);
  if (years > 0 && reached < 0) return years - 1;
  if (years < 0 && reached > 0) return years + 1;
  return years;
}

bool has_short_years(CalendarId calendar) {
  return calendar == CalendarId::Japanese || calendar == CalendarId::Roc;
}

CalendarId calendar_of_year(CalendarId calendar, int year, const Clock& clock) {
  constexpr int kNear = 50;  // Ethiopian years are near in both calendars
  if (calendar == CalendarId::Gregorian) return calendar;
  const int distance = std::abs(year - current_calendar_year(calendar, clock));
  // With the Buddhist calendar in 2027, a written 2027 is 543 years from 2570 and 0 from the
  // Gregorian year, so it counts as Gregorian; 2550 is only 20 away and stays Buddhist.
  const bool gregorian = distance > kNear && std::abs(year - clock.current_year()) < distance;
  return gregorian ? CalendarId::Gregorian : calendar;
}

int resolve_calendar_year(CalendarId calendar, int year, const Clock& clock) {
  if (calendar == CalendarId::Japanese && year < 1000) {
    const CalendarDate today = to_calendar_date(clock.today(), calendar);
    // The difference is the year before the era began: in 2025, Reiwa 7, it is 2018, so a written
    // 3 gives 2021.
    return year + today.year - today.year_of_era;
  }
  if (has_only_other_years(calendar) &&
      calendar_of_year(calendar, year, clock) == CalendarId::Gregorian) {
    return year + current_calendar_year(calendar, clock) - clock.current_year();
  }
  return year;
}

int gregorian_year(CalendarId calendar, int year, const Clock& clock) {
  if (!has_only_other_years(calendar)) return year;
  // Resolving first lets both ways of writing agree: in the Buddhist calendar 2570 and 2027 both
  // become 2570, and today's offset of 543 leads back to 2027.
  return resolve_calendar_year(calendar, year, clock) - current_calendar_year(calendar, clock) +
         clock.current_year();
}

int current_calendar_year(CalendarId calendar, const Clock& clock) {
  return to_calendar_date(clock.today(), calendar).year;
}

int week_of_month(CivilDate date, CalendarId calendar) {
  const int day = to_calendar_date(date, calendar).day;
  // The month's first Monday, 1 to 7, found back from this date's weekday.
  const int first_monday = modulo(day - weekday_of(date), 7) + 1;
  // Days before the first Monday also belong to week 1. With that Monday on the 5th, days 1 to 11
  // give 1 and the 12th gives 7 / 7 + 1 = 2.
  return day < first_monday ? 1 : (day - first_monday) / 7 + 1;
}

Result<DateValue> roll_inferred_year_forward(DateValue value, CivilDate reference) {
  // With the reference 10 May 2025, an inferred 3 March 2025 moves to 3 March 2026, while 10 May
  // itself stays.
  if (!value.inferred_year || value.date >= reference) return value;
  return search_year(value, reference, 1);
}

Result<DateValue> roll_inferred_year_back(DateValue value, CivilDate reference) {
  if (value.inferred_year != false || value.date <= reference) return value;
  return search_year(value, reference, -1);
}

}  // namespace calculator
