#include "calendar/calendar_year.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "calendar/lunisolar_year.h"
#include "time/civil.h"

namespace calculator {
namespace {

/// The nearest years outside of the table in which a leap month has 29 days at least, and 30.
struct FarLeapMonth {
  std::int16_t before[2];
  std::int16_t after[2];
};

#include "calendar/calendar_years.inc"

std::int64_t gregorian_new_year(int year) {
  // 1 January of year 1 is day -719162.
  const std::int64_t before = year - 1;
  return before * 365 + floor_divide(before, 4) - floor_divide(before, 100) +
         floor_divide(before, 400) - 719162;
}

/// Months of January to December; `offset` is what the calendar adds to the Gregorian year.
template <int offset>
CalendarYear gregorian_year(int year) {
  const bool leap = is_leap_year(year - offset);
  const std::uint8_t february = leap ? 29 : 28;
  return {.first_day = gregorian_new_year(year - offset),
          .leap = leap,
          .month_lengths = {31, february, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31}};
}

/// Twelve months of 30 days and a short one, with a leap day every four years.
template <int offset, std::int64_t first_day>
CalendarYear coptic_year(int year) {
  year -= offset;
  const bool leap = modulo(year, 4) == 3;
  const std::uint8_t last = leap ? 6 : 5;
  return {.first_day = first_day + 365 * (year - 1) + floor_divide(year, 4),
          .months = 13,
          .leap = leap,
          .month_lengths = {30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, last}};
}

/// Starts on 22 March, or 21 March of Gregorian leap years.
CalendarYear indian_year(int year) {
  const int gregorian = year + 78;
  const bool leap = is_leap_year(gregorian);
  const std::uint8_t first = leap ? 31 : 30;
  return {.first_day = gregorian_new_year(gregorian) + 80,
          .leap = leap,
          .month_lengths = {first, 31, 31, 31, 31, 31, 30, 30, 30, 30, 30, 30}};
}

/// Eight leap years in 33, which keeps the new year at the March equinox.
CalendarYear persian_year(int year) {
  const bool leap = modulo(25 * year + 11, 33) < 8;
  const std::uint8_t last = leap ? 30 : 29;
  return {.first_day = -492268 + 365 * std::int64_t{year - 1} + floor_divide(8 * year + 21, 33),
          .leap = leap,
          .month_lengths = {31, 31, 31, 31, 31, 31, 30, 30, 30, 30, 30, last}};
}

/// Eleven leap years in 30.
template <std::int64_t first_day>
CalendarYear islamic_year(int year) {
  const bool leap = modulo(14 + 11 * year, 30) < 11;
  const std::uint8_t last = leap ? 30 : 29;
  return {.first_day = first_day + 354 * std::int64_t{year - 1} + floor_divide(11 * year + 3, 30),
          .leap = leap,
          .month_lengths = {30, 29, 30, 29, 30, 29, 30, 29, 30, 29, 30, last}};
}

/// The mean new moon of autumn, moved on where the holidays would fall on unfit weekdays.
std::int64_t hebrew_new_year(int year) {
  const auto days_to_new_moon = [](std::int64_t year) {
    // 235 months in 19 years; a month has 29 days and 13753 parts of a day of 25920.
    const std::int64_t months = floor_divide(235 * year - 234, 19);
    const std::int64_t days = 29 * months + floor_divide(12084 + 13753 * months, 25920);
    return modulo(3 * (days + 1), 7) < 3 ? days + 1 : days;
  };
  const std::int64_t before = days_to_new_moon(year - 1);
  const std::int64_t start = days_to_new_moon(year);
  const std::int64_t after = days_to_new_moon(year + 1);
  // Years of 356 days, and the years that would leave 382 days for the one before, don't exist.
  const int delay = after - start == 356 ? 2 : start - before == 382 ? 1 : 0;
  return start + delay - 2092590;
}

CalendarYear hebrew_year(int year) {
  const std::int64_t first_day = hebrew_new_year(year);
  const std::int64_t length = hebrew_new_year(year + 1) - first_day;
  const std::uint8_t heshvan = length % 10 == 5 ? 30 : 29;
  const std::uint8_t kislev = length % 10 == 3 ? 29 : 30;
  if (length < 380) {
    return {.first_day = first_day,
            .month_lengths = {30, heshvan, kislev, 29, 30, 29, 30, 29, 30, 29, 30, 29}};
  }
  return {.first_day = first_day,
          .months = 13,
          .leap_month = 6,
          .leap = true,
          .month_lengths = {30, heshvan, kislev, 29, 30, 30, 29, 30, 29, 30, 29, 30, 29}};
}

template <std::size_t size>
consteval std::array<CalendarYear, size> unpack_years(std::int64_t first_day,
                                                      const std::uint32_t (&codes)[size]) {
  std::array<CalendarYear, size> years;
  for (std::size_t i = 0; i < size; ++i) {
    CalendarYear& year = years[i];
    year.first_day = first_day;
    year.leap_month = static_cast<std::uint8_t>(codes[i] >> 13);
    year.leap = year.leap_month != 0;
    year.months = year.leap ? 13 : 12;
    for (int month = 0; month < year.months; ++month) {
      year.month_lengths[month] = codes[i] >> month & 1 ? 30 : 29;
    }
    first_day += year.length();
  }
  return years;
}

constexpr auto kChinese = unpack_years(kFirstChineseDay, kChineseYears);
constexpr auto kKorean = unpack_years(kFirstKoreanDay, kKoreanYears);
constexpr auto kUmmAlQura = unpack_years(kFirstUmmAlQuraDay, kUmmAlQuraYears);

/// A year of the table, or by the rule where the table ends.
template <const auto& table, int first_year, CalendarYear (*rule)(int)>
CalendarYear tabulated_year(int year) {
  const int row = year - first_year;
  return row >= 0 && row < std::ssize(table) ? table[row] : rule(year);
}

constexpr auto gregorian = gregorian_year<0>;
constexpr auto chinese = tabulated_year<kChinese, kFirstChineseYear, compute_chinese_year>;
constexpr auto korean = tabulated_year<kKorean, kFirstKoreanYear, compute_korean_year>;
constexpr auto islamic_civil = islamic_year<-492148>;
constexpr auto islamic_astronomical = islamic_year<-492149>;
/// Also for the calendar of sightings, which nobody can foretell.
constexpr auto umm_al_qura = tabulated_year<kUmmAlQura, kFirstUmmAlQuraYear, islamic_civil>;

struct System {
  CalendarYear (*year)(int);
  int year_in_1970;  // on 1 January
  double mean_length;
  int months;
};

/// In the order of `CalendarId`.
constexpr System kSystems[] = {
    {gregorian_year<543>, 2513, 365.2425, 12},       // buddhist
    {chinese, 1969, 365.2422, 0},                    // chinese
    {coptic_year<0, -615558>, 1686, 365.25, 13},     // coptic
    {korean, 1969, 365.2422, 0},                     // dangi
    {coptic_year<0, -716367>, 1962, 365.25, 13},     // ethiopic
    {coptic_year<5500, -716367>, 7462, 365.25, 13},  // ethioaa
    {gregorian, 1970, 365.2425, 12},                 // gregory
    {hebrew_year, 5730, 365.2468, 0},                // hebrew
    {indian_year, 1891, 365.2425, 12},               // indian
    {islamic_civil, 1389, 354.3667, 12},             // islamic-civil
    {umm_al_qura, 1389, 354.3667, 12},               // islamic, islamic-rgsa
    {islamic_astronomical, 1389, 354.3667, 12},      // islamic-tbla
    {umm_al_qura, 1389, 354.3667, 12},               // islamic-umalqura
    {gregorian, 1970, 365.2425, 12},                 // iso8601
    {gregorian, 1970, 365.2425, 12},                 // japanese
    {persian_year, 1348, 365.2424, 12},              // persian
    {gregorian_year<-1911>, 59, 365.2425, 12},       // roc
};

const System& system_of(CalendarId calendar) {
  return kSystems[static_cast<std::size_t>(calendar)];
}

}  // namespace

CalendarYear calendar_year(CalendarId calendar, int year) { return system_of(calendar).year(year); }

NumberedYear calendar_year_at(CalendarId calendar, std::int64_t day) {
  const System& system = system_of(calendar);
  int number = system.year_in_1970 +
               static_cast<int>(std::floor(static_cast<double>(day) / system.mean_length));
  CalendarYear year = system.year(number);
  while (day < year.first_day) year = system.year(--number);
  while (day >= year.first_day + year.length()) year = system.year(++number);
  return {number, year};
}

int skip_to_leap_month(CalendarId calendar, int year, int month, int day, int step) {
  constexpr int kNever = 16000;
  const bool chinese = calendar == CalendarId::Chinese;
  const bool any_month = chinese || calendar == CalendarId::Korean;
  if (calendar == CalendarId::Hebrew && month == 5) return year;
  if (!any_month || month < 1 || month > 12 || day > 30) return step * kNever;
  const FarLeapMonth& far = (chinese ? kChineseLeapMonths : kKoreanLeapMonths)[month - 1];
  const int last_year = kFirstChineseYear + static_cast<int>(std::size(kChineseYears)) - 1;
  if (step > 0 && year > last_year) return std::max<int>(year, far.after[day == 30]);
  if (step < 0 && year < kFirstChineseYear) return std::min<int>(year, far.before[day == 30]);
  return year;
}

int months_each_year(CalendarId calendar) { return system_of(calendar).months; }

}  // namespace calculator
