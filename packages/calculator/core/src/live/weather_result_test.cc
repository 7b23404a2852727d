/*
 * Tests the choice of the forecast hour and the JSON that is built around it, with times given by
 * hand so that nothing depends on the machine's clock. The first test calls forecast_hour_index
 * directly, on days when the clocks change and in a zone half an hour off. The other two build
 * whole results, one from lists of unequal length and one from lists longer than the result may
 * show.
 */
#include "live/weather_result.h"

#include <gtest/gtest.h>

#include "live/forecast_time.h"
#include "text/json.h"

namespace calculator {
namespace {

absl::Time at(const std::string& text) { return parse_timestamp(text).value(); }

TEST(ForecastHour, StartsWithTheWholeLocalHour) {
  struct Case {
    TextList times;
    const char* zone;
    const char* now;
    std::uint32_t hours_ahead;
    std::optional<std::size_t> index;
  };
  // Clocks in Berlin go back at 01:00 UTC on this day, so the first two entries are both 02:00
  // there and the third is 03:00. The local hour alone can't tell the first two apart.
  const TextList autumn = {"2024-10-27T00:00:00Z", "2024-10-27T01:00:00Z", "2024-10-27T02:00:00Z"};
  // In March 00:20 UTC belongs to the hour from 00:00, and two elapsed hours later is 02:00 UTC,
  // written as 04:00+02:00 at index 1. In Kolkata 08:50 UTC is 14:20, an hour that began at 08:30
  // UTC, so index 2 is right and not the entry for 08:00. The last case asks for the largest
  // uint32 and must find nothing.
  const Case cases[] = {
      // 02:20 comes twice.
      {autumn, "Europe/Berlin", "2024-10-27T00:20:00Z", 0, 0},
      {autumn, "Europe/Berlin", "2024-10-27T01:20:00Z", 0, 1},
      // Hours ahead are elapsed ones.
      {{"2024-03-31T00:00:00Z", "2024-03-31T04:00+02:00", "2024-03-31T03:00:00Z"},
       "Europe/Berlin",
       "2024-03-31T00:20:00Z",
       2,
       1},
      {{"2024-01-15T08:00:00Z", "infinite-future", "2024-01-15T08:30:00Z"},
       "Asia/Kolkata",
       "2024-01-15T08:50:00Z",
       0,
       2},
      {autumn, "Europe/Berlin", "2024-10-27T00:20:00Z", 4'294'967'295, std::nullopt},
  };
  for (const Case& each : cases) {
    const ZonedTime now{at(each.now), *TimeZone::named(each.zone)};
    WeatherData weather;
    weather.hourly_times = each.times;
    EXPECT_EQ(forecast_hour_index(weather, now, each.hours_ahead), each.index) << each.now;
  }
}

/// 23:20 in Tokyo.
const FixedClock kClock(absl::FromUnixSeconds(1705328400), TimeZone());
// The lists differ in length on purpose: three times, two temperatures and one condition text, so
// each kind of gap shows up in some hour.
WeatherData weather_in_tokyo() {
  WeatherData weather;
  weather.temperature = 21.5;
  weather.condition = "Light rain";
  weather.condition_code = "partlycloudy";
  weather.is_night = true;
  weather.time_zone = "Asia/Tokyo";
  weather.hourly_times = {"2024-01-15T14:00:00Z", "2024-01-15T15:00:00Z", "2024-01-15T16:00:00Z"};
  weather.hourly_temperatures = {-0.4, -2.5};
  weather.hourly_conditions = {"Fog"};
  weather.hourly_condition_codes = {"fog", "clearsky"};
  weather.hourly_is_night = {false, true};
  weather.hourly_precipitation = {0.1, std::nullopt, 0.3};
  weather.daily_dates = {"2024-01-15", "2024-01-16", "soon"};
  weather.daily_high_temperatures = {5, 7.5};
  return weather;
}

TEST(WeatherResult, PutsThePresentOrTheWantedHourInFront) {
  const Json now = build_weather_result(weather_in_tokyo(), std::nullopt, kClock).value();
  EXPECT_EQ(now["currentTemperature"], "22°");
  EXPECT_EQ(now["currentConditionSymbolName"], "cloudy");
  EXPECT_EQ(now["highTemperature"], "5°");
  EXPECT_EQ(now["precipitation"], 0.1);
  EXPECT_EQ(now["hourlyForecast"].size(), 2);
  // The first hour repeats the present 21.5 and not its own forecast of -0.4.
  EXPECT_EQ(now["hourlyForecast"][0]["temperature"], "22°");
  EXPECT_EQ(now["hourlyForecast"][0]["time"], "23:00");

  // One hour on is 15:00 UTC, midnight in Tokyo, so the high comes from January 16: 7.5, shown as
  // 8.
  const Json next = build_weather_result(weather_in_tokyo(), 1, kClock).value();
  EXPECT_EQ(next["currentTemperature"], "-3°");
  EXPECT_EQ(next["currentCondition"], "Unknown");
  EXPECT_EQ(next["currentConditionSymbolName"], "moon");
  EXPECT_EQ(next["highTemperature"], "8°");  // of the next day
  EXPECT_EQ(next["precipitation"], nullptr);
  // Two hours are known, and the list starts at the second.
  EXPECT_EQ(next["hourlyForecast"].size(), 1);

  std::string days;
  for (const Json& day : next["dailyForecast"]) days += day["day"].get<std::string>() + " ";
  EXPECT_EQ(days, "Today Tue soon ");

  // There is a time for it, but no temperature.
  EXPECT_FALSE(build_weather_result(weather_in_tokyo(), 2, kClock));
}

TEST(WeatherResult, ShowsNoMoreThanEightHoursAndDays) {
  WeatherData weather;
  // Far beyond int64, so the text has to stop at the largest value.
  weather.temperature = 1e300;
  // emplace(20, x) builds a list of twenty equal entries, more than the eight that may be shown.
  weather.hourly_times.emplace(20, "2024-01-15T15:00:00Z");
  weather.hourly_temperatures.emplace(20, 1);
  weather.daily_dates.emplace(20, "2024-01-15");
  const Json result = build_weather_result(weather, std::nullopt, kClock).value();
  EXPECT_EQ(result["currentTemperature"], "9223372036854775807°");
  EXPECT_EQ(result["hourlyForecast"].size(), 8);
  EXPECT_EQ(result["dailyForecast"].size(), 8);
}

}  // namespace
}  // namespace calculator
