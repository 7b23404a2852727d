#include "calendar/calendar_samples.h"

#include <vector>

#include <fmt/format.h>

#include "calendar/calendar_system.h"

namespace calculator {
namespace {

/// Enough years to meet every leap month and every year of a cycle, then one for each era.
std::vector<int> sample_years(CalendarId calendar) {
  const bool cyclic = calendar == CalendarId::Chinese || calendar == CalendarId::Korean;
  const bool has_leap_months = cyclic || calendar == CalendarId::Hebrew;
  const int first = has_leap_months ? 2000 : 2020;
  const int last = cyclic ? 2059 : has_leap_months ? 2019 : 2021;
  std::vector<int> years;
  for (int year = first; year <= last; ++year) years.push_back(year);
  years.insert(years.end(), {-1, 1870, 1915, 1930, 1990});
  return years;
}

}  // namespace

Json calendar_samples(std::string_view calendar_identifier) {
  const CalendarId calendar = calendar_kind_from_identifier(calendar_identifier);
  Json months = Json::object();
  Json eras = Json::object();
  Json years = Json::object();
  const auto add = [&](int year, int month, int day) {
    const CivilDate sample{static_cast<std::int16_t>(year), static_cast<std::uint8_t>(month),
                           static_cast<std::uint8_t>(day)};
    const CalendarDate date = to_calendar_date(sample, calendar);
    // Years before 0 are written with a sign and six digits.
    const std::string text =
        fmt::format("{:0{}}-{:02}-{:02}T12:00:00Z", year, year < 0 ? 7 : 4, month, day);
    // The first sample of each kind stays.
    if (year > 0) months[date.month_code.text()].emplace(date.leap_year ? "leap" : "common", text);
    if (date.era.empty()) {
      years.emplace(std::to_string(date.year_of_era), text);
    } else {
      eras.emplace(date.era, text);
    }
  };
  for (const int year : sample_years(calendar)) {
    for (int month = 1; month <= 12; ++month) add(year, month, 15);
  }
  add(2020, 9, 8);  // the short thirteenth month of Coptic and Ethiopic years
  return {{"months", std::move(months)}, {"eras", std::move(eras)}, {"years", std::move(years)}};
}

}  // namespace calculator
