/*
 * Turns a weather record into the JSON object that the host shows: values in front, a list of
 * hours and a list of days. build_weather_result picks the hour to put in front and the day it
 * falls on, and the helpers build the entries from parallel lists, in which one index means the
 * same hour or day. Those lists may be missing or differ in length, so they are read through
 * element; just the times and dates are indexed directly, within bounds that the callers keep. A
 * missing number becomes null and its key stays.
 */
#include "live/weather_result.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <absl/time/civil_time.h>
#include <fmt/format.h>

#include "live/forecast_time.h"
#include "live/weather_symbol.h"
#include "text/json.h"

namespace calculator {
namespace {

// Upper bounds for the two lists in the result; shorter forecasts give shorter lists.
constexpr std::size_t kMostHours = 8;
constexpr std::size_t kMostDays = 8;

/// An element of a list that may be missing or too short.
template <class T>
std::optional<T> element(const std::optional<std::vector<T>>& list, std::size_t index) {
  if (!list || index >= list->size()) return std::nullopt;
  return (*list)[index];
}
// Flattens the two ways a number can be missing, an index past the end and an entry that is itself
// empty. With {0.1, nothing, 0.3} both index 1 and index 3 give nothing. The explicit template
// argument selects the template above; without it this overload would call itself.
std::optional<double> element(const std::optional<OptionalNumberList>& list, std::size_t index) {
  return element<std::optional<double>>(list, index).value_or(std::nullopt);
}

Json number_or_null(std::optional<double> number) { return number ? Json(*number) : Json(); }

/// "-3°"
Json temperature_text(std::optional<double> celsius) {
  if (!celsius) return {};
  constexpr double kLimit = 0x1p63;
  // std::round takes halves away from zero: 21.5 becomes 22 and -2.5 becomes -3.
  const double rounded = std::round(*celsius);
  // The limits are compared as doubles before the cast, since casting a double outside the range
  // of the integer is undefined. 2^63 is exact as a double while the largest int64 isn't, hence >=
  // above and < below. The integer also drops the sign of a negative zero, so -0.4 shows as "0°".
  const std::int64_t degrees = rounded >= kLimit   ? std::numeric_limits<std::int64_t>::max()
                               : rounded < -kLimit ? std::numeric_limits<std::int64_t>::min()
                                                   : static_cast<std::int64_t>(rounded);
  return fmt::format("{}°", degrees);
}

// What the present and a forecast hour have in common, so that hour_json and the front of the
// result can take either. The symbol is a view of a literal in the table of weather_symbol and
// needs no owner.
struct Conditions {
  std::optional<double> temperature;
  std::string text;
  std::string_view symbol;
  std::optional<double> wind_speed;
  std::optional<double> wind_direction;
};

Conditions present_conditions(const WeatherData& weather) {
  return {weather.temperature, weather.condition,
          weather_symbol(weather.condition_code, weather.is_night), weather.wind_speed,
          weather.wind_direction};
}

// Each value is looked up on its own, so a short list costs the hour just that value. A missing
// text reads "Unknown", a missing code gets the fallback symbol, and a missing night flag counts
// as day.
Conditions conditions_at(const WeatherData& weather, std::size_t hour) {
  return {element(weather.hourly_temperatures, hour),
          element(weather.hourly_conditions, hour).value_or("Unknown"),
          weather_symbol(element(weather.hourly_condition_codes, hour),
                         element(weather.hourly_is_night, hour).value_or(false)),
          element(weather.hourly_wind_speeds, hour), element(weather.hourly_wind_directions, hour)};
}

// A timestamp that can't be read gives an empty text, so one bad entry doesn't fail the whole
// result. "2024-01-15T14:00:00Z" in Tokyo gives "23:00".
std::string time_text(const std::string& timestamp, const TimeZone& zone) {
  const std::optional<absl::Time> instant = parse_timestamp(timestamp);
  if (!instant) return {};
  const TimeOfDay time = ZonedTime{*instant, zone}.time_of_day();
  return fmt::format("{:02}:{:02}", time.hour, time.minute);
}

Json precipitation_json(const WeatherData& weather, std::size_t hour) {
  return {
      {"precipitation", number_or_null(element(weather.hourly_precipitation, hour))},
      {"precipitationChance", number_or_null(element(weather.hourly_precipitation_chances, hour))}};
}

// The hour must lie within hourly_times, which is indexed unchecked. The conditions are handed in
// because the first hour may show the present ones and not its own forecast.
Json hour_json(const WeatherData& weather, std::size_t hour, const Conditions& conditions,
               const TimeZone& zone) {
  Json result = {{"time", time_text((*weather.hourly_times)[hour], zone)},
                 {"temperature", temperature_text(conditions.temperature)},
                 {"temperatureCelsius", number_or_null(conditions.temperature)},
                 {"condition", conditions.text},
                 {"conditionSymbolName", conditions.symbol},
                 {"windSpeed", number_or_null(conditions.wind_speed)},
                 {"windDirection", number_or_null(conditions.wind_direction)}};
  result.update(precipitation_json(weather, hour));
  return result;
}

std::optional<absl::CivilDay> parse_date(const std::string& text) {
  absl::CivilDay day;
  // Writing the day out again and comparing accepts just the spelling of FormatCivilTime, such as
  // "2024-01-15". A text that parses but is spelled otherwise counts as no date.
  if (!absl::ParseCivilTime(text, &day) || absl::FormatCivilTime(day) != text) return std::nullopt;
  return day;
}

/// "Today", "Tue"; a text that is no date stays as it is.
std::string day_text(const std::string& date, absl::CivilDay today) {
  // In the order of absl::Weekday, whose values start with Monday at 0.
  constexpr std::string_view kWeekdays[] = {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
  const std::optional<absl::CivilDay> day = parse_date(date);
  if (!day) return date;
  if (*day == today) return "Today";
  return std::string(kWeekdays[static_cast<int>(absl::GetWeekday(*day))]);
}

Json temperature_range_json(const WeatherData& weather, std::size_t day) {
  const std::optional<double> high = element(weather.daily_high_temperatures, day);
  const std::optional<double> low = element(weather.daily_low_temperatures, day);
  return {{"highTemperature", temperature_text(high)},
          {"highTemperatureCelsius", number_or_null(high)},
          {"lowTemperature", temperature_text(low)},
          {"lowTemperatureCelsius", number_or_null(low)}};
}

// The day must lie within daily_dates, which is indexed unchecked. A whole day has no night flag,
// so it gets the daytime symbol.
Json day_json(const WeatherData& weather, std::size_t day, absl::CivilDay today) {
  Json result = {
      {"day", day_text((*weather.daily_dates)[day], today)},
      {"condition", element(weather.daily_conditions, day).value_or("Unknown")},
      {"conditionSymbolName", weather_symbol(element(weather.daily_condition_codes, day), false)},
      {"windSpeed", number_or_null(element(weather.daily_wind_speeds, day))},
      {"windDirection", number_or_null(element(weather.daily_wind_directions, day))},
      {"precipitation", number_or_null(element(weather.daily_precipitation, day))},
      {"precipitationChance", number_or_null(element(weather.daily_precipitation_chances, day))}};
  result.update(temperature_range_json(weather, day));
  return result;
}

template <class List>
std::size_t length(const std::optional<List>& list) {
  // A missing list counts as empty, so the loops over it don't run.
  return list ? list->size() : 0;
}

absl::CivilDay civil_day(const ZonedTime& time) {
  const CivilDate date = time.date();
  return absl::CivilDay(date.year, date.month, date.day);
}

/// The entry of the daily lists for the date of an hour; the first where there is none.
std::size_t day_of_hour(const WeatherData& weather, std::size_t hour, const TimeZone& zone) {
  const std::optional<absl::Time> instant = parse_timestamp((*weather.hourly_times)[hour]);
  if (!instant || !weather.daily_dates) return 0;
  // The entries are compared as parsed dates. One that is no date gives an empty optional, which
  // can't equal the day looked for. The hour's date is that of the place: 15:00 UTC on January 15
  // is already January 16 in Tokyo.
  const auto day = std::ranges::find(*weather.daily_dates,
                                     std::optional(civil_day({*instant, zone})), parse_date);
  return day == weather.daily_dates->end() ? 0 : day - weather.daily_dates->begin();
}

}  // namespace

Result<Json> build_weather_result(const WeatherData& weather,
                                  std::optional<std::uint32_t> hours_ahead, const Clock& clock) {
  const ZonedTime now = now_at_place(weather, clock);
  // An hour needs both a time and an entry for its temperature: three times and two temperatures
  // make two known hours.
  const std::size_t known_hours =
      std::min(length(weather.hourly_temperatures), length(weather.hourly_times));
  // Without hours_ahead this hour isn't checked against known_hours: the present values still
  // stand in front, and the hourly list is empty if the index lies beyond.
  std::size_t first_hour = current_forecast_hour(weather, now);
  Conditions conditions = present_conditions(weather);
  std::size_t day = 0;
  if (hours_ahead) {
    const std::optional<std::size_t> hour = forecast_hour_index(weather, now, *hours_ahead);
    if (!hour || *hour >= known_hours) return error_no_value();
    // From here the front shows the forecast of the wanted hour, for 0 hours ahead too, and the
    // high and low of the date on which that hour falls.
    first_hour = *hour;
    conditions = conditions_at(weather, first_hour);
    day = day_of_hour(weather, first_hour, now.zone);
  }

  Json hours = Json::array();
  // Staying below known_hours keeps the unchecked index in hour_json valid. The first entry reuses
  // the conditions of the front, so the two can't disagree.
  for (std::size_t i = first_hour; i < std::min(known_hours, first_hour + kMostHours); ++i) {
    hours.push_back(
        hour_json(weather, i, i == first_hour ? conditions : conditions_at(weather, i), now.zone));
  }
  Json days = Json::array();
  // Starts with the first daily entry whichever hour was asked for, and "Today" is judged by the
  // present date at the place.
  for (std::size_t i = 0; i < std::min(length(weather.daily_dates), kMostDays); ++i) {
    days.push_back(day_json(weather, i, civil_day(now)));
  }
  Json result = {{"location", weather.location},
                 {"latitude", weather.latitude},
                 {"longitude", weather.longitude},
                 {"currentTemperature", temperature_text(conditions.temperature)},
                 {"currentTemperatureCelsius", number_or_null(conditions.temperature)},
                 {"currentCondition", conditions.text},
                 {"currentConditionSymbolName", conditions.symbol},
                 {"windSpeed", number_or_null(conditions.wind_speed)},
                 {"windDirection", number_or_null(conditions.wind_direction)},
                 {"hourlyForecast", std::move(hours)},
                 {"dailyForecast", std::move(days)}};
  // Precipitation comes from the hourly lists at first_hour even when the other values in front
  // are the present ones.
  result.update(precipitation_json(weather, first_hour));
  result.update(temperature_range_json(weather, day));
  return result;
}

}  // namespace calculator
