// Writes src/calendar/calendar_years.inc: the years of the calendars that follow the moon itself.
//
// Chinese and Korean years are computed, and corrected where the published calendar differs. The
// Umm al-Qura years are those that Saudi Arabia published, as the ICU library holds them (Unicode
// License, https://www.unicode.org/license.txt).
//
//   ninja make_calendar_years && .../make_calendar_years > src/calendar/calendar_years.inc
#include <cstdlib>
#include <memory>
#include <vector>

#include <fmt/format.h>
#include <unicode/calendar.h>

#include "calendar/lunisolar_year.h"

namespace calculator {
namespace {

/// A new moon so near midnight that the published month starts a day later than the computed one.
struct LaterMonth {
  int year;
  int month;
};
constexpr LaterMonth kChineseCorrections[] = {{1906, 4}, {2057, 9}};
constexpr LaterMonth kKoreanCorrections[] = {{1906, 4}};

void print_table(std::string_view name, int first_year, std::int64_t first_day,
                 const std::vector<std::uint32_t>& years) {
  fmt::print("\nconstexpr int kFirst{}Year = {};\n", name, first_year);
  fmt::print("constexpr std::int64_t kFirst{}Day = {};\n", name, first_day);
  fmt::print("constexpr std::uint32_t k{}Years[] = {{", name);
  for (std::size_t i = 0; i < years.size(); ++i) {
    fmt::print("{}0x{:05x},", i % 10 == 0 ? "\n    " : " ", years[i]);
  }
  fmt::print("\n}};\n");
}

std::uint32_t pack(const CalendarYear& year) {
  std::uint32_t code = std::uint32_t{year.leap_month} << 13;
  for (int month = 0; month < year.months; ++month) {
    code |= std::uint32_t{year.month_lengths[month] == 30} << month;
  }
  return code;
}

constexpr int kFirstYear = 1900;
constexpr int kLastYear = 2102;

void print_lunisolar(std::string_view name, CalendarYear (*compute)(int),
                     std::span<const LaterMonth> corrections) {
  std::vector<std::uint32_t> years;
  for (int number = kFirstYear; number <= kLastYear; ++number) {
    CalendarYear year = compute(number);
    for (const LaterMonth& correction : corrections) {
      if (correction.year != number) continue;
      ++year.month_lengths[correction.month - 2];
      --year.month_lengths[correction.month - 1];
    }
    years.push_back(pack(year));
  }
  print_table(name, kFirstYear, compute(kFirstYear).first_day, years);
}

/// For each leap month the last year before the table and the first after it in which it has 29
/// days at least, and those in which it has 30. Some are thousands of years away.
void print_far_leap_months(std::string_view name, CalendarYear (*compute)(int)) {
  constexpr int kEnd = 10000;  // of years; stands for none
  const auto find = [&](int month, int days, int start, int step) {
    int number = start;
    for (; std::abs(number) < kEnd; number += step) {
      const CalendarYear year = compute(number);
      if (year.leap_month == month + 1 && year.month_lengths[month] >= days) break;
    }
    return number;
  };
  fmt::print("\nconstexpr FarLeapMonth k{}LeapMonths[] = {{\n", name);
  for (int month = 1; month <= 12; ++month) {
    fmt::print("    {{{{{}, {}}}, {{{}, {}}}}},\n", find(month, 29, kFirstYear - 1, -1),
               find(month, 30, kFirstYear - 1, -1), find(month, 29, kLastYear + 1, 1),
               find(month, 30, kLastYear + 1, 1));
  }
  fmt::print("}};\n");
}

void print_umm_al_qura() {
  constexpr int kFirstYear = 1300;
  constexpr int kLastYear = 1600;
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<icu::Calendar> calendar(icu::Calendar::createInstance(
      icu::TimeZone::getGMT()->clone(), icu::Locale("en@calendar=islamic-umalqura"), error));
  const auto month_start = [&](int year, int month) {
    calendar->clear();
    calendar->set(UCAL_EXTENDED_YEAR, year);
    calendar->set(UCAL_MONTH, month);
    calendar->set(UCAL_DATE, 1);
    return static_cast<std::int64_t>(calendar->getTime(error) / 86400000);
  };
  std::vector<std::uint32_t> years;
  for (int number = kFirstYear; number <= kLastYear; ++number) {
    std::uint32_t code = 0;
    for (int month = 0; month < 12; ++month) {
      const std::int64_t length = month_start(number, month + 1) - month_start(number, month);
      code |= std::uint32_t{length == 30} << month;
    }
    years.push_back(code);
  }
  print_table("UmmAlQura", kFirstYear, month_start(kFirstYear, 0), years);
  if (U_FAILURE(error)) std::exit(1);
}

}  // namespace
}  // namespace calculator

int main() {
  using namespace calculator;
  fmt::print(
      "// Written by data/make_calendar_years.cc, which names the sources. Bit m of a year is set\n"
      "// when its month m + 1 has 30 days instead of 29; the bits from 13 on hold the place of "
      "its\n"
      "// leap month, if it has one.\n");
  print_lunisolar("Chinese", compute_chinese_year, kChineseCorrections);
  print_lunisolar("Korean", compute_korean_year, kKoreanCorrections);
  print_far_leap_months("Chinese", compute_chinese_year);
  print_far_leap_months("Korean", compute_korean_year);
  print_umm_al_qura();
}
