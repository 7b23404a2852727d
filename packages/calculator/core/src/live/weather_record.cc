/*
 * Maps the JSON keys of a weather report onto the members of WeatherData, through a compile-time
 * table that the generic record reader picks up by template specialization. read_weather_data
 * names just the type; which keys are looked up, and what happens when one is absent, is settled
 * by the table. Nothing here compares the lists with each other, so code that walks hours or days
 * has to check each list's length itself.
 */
#include "live/weather_record.h"

namespace calculator {

// Has to be declared before read_json<WeatherData> is first instantiated below; C++ doesn't allow
// a specialization to follow a use that would have instantiated the primary template.
template <>
struct JsonRecord<WeatherData> {
  using enum WhenAbsent;
  static constexpr std::string_view description = "struct WeatherData";
  // The member pointer is a template argument, so entries for texts, numbers and lists can share
  // the one element type RecordField<WeatherData>. std::to_array takes the count from the entries,
  // so a new member needs one more entry and no change elsewhere in the table. The key is a plain
  // string that the compiler can't check against the member: "conditionCode" fills condition_code
  // because this entry says so. Default and DefaultInObject are values of WhenAbsent, in scope
  // through the using enum above; an entry without one leaves the choice to record_field.
  static constexpr auto fields = std::to_array<RecordField<WeatherData>>({
      record_field<&WeatherData::temperature>("temperature"),
      record_field<&WeatherData::condition>("condition"),
      record_field<&WeatherData::condition_code>("conditionCode", DefaultInObject),
      record_field<&WeatherData::is_night>("isNight", Default),
      record_field<&WeatherData::humidity>("humidity"),
      record_field<&WeatherData::wind_speed>("windSpeed"),
      record_field<&WeatherData::feels_like>("feelsLike"),
      record_field<&WeatherData::location>("location"),
      record_field<&WeatherData::latitude>("latitude"),
      record_field<&WeatherData::longitude>("longitude"),
      record_field<&WeatherData::time_zone>("timeZone", Default),
      record_field<&WeatherData::hourly_temperatures>("hourlyTemperatures", DefaultInObject),
      record_field<&WeatherData::hourly_condition_codes>("hourlyConditionCodes", DefaultInObject),
      record_field<&WeatherData::hourly_conditions>("hourlyConditions", DefaultInObject),
      record_field<&WeatherData::hourly_is_night>("hourlyIsNight", DefaultInObject),
      record_field<&WeatherData::hourly_times>("hourlyTimes", DefaultInObject),
      record_field<&WeatherData::hourly_wind_speeds>("hourlyWindSpeeds", DefaultInObject),
      record_field<&WeatherData::hourly_wind_directions>("hourlyWindDirections", DefaultInObject),
      record_field<&WeatherData::hourly_precipitation>("hourlyPrecipitation", DefaultInObject),
      record_field<&WeatherData::hourly_precipitation_chances>("hourlyPrecipitationChances",
                                                               DefaultInObject),
      record_field<&WeatherData::daily_high_temperatures>("dailyHighTemperatures", DefaultInObject),
      record_field<&WeatherData::daily_low_temperatures>("dailyLowTemperatures", DefaultInObject),
      record_field<&WeatherData::daily_condition_codes>("dailyConditionCodes", DefaultInObject),
      record_field<&WeatherData::daily_conditions>("dailyConditions", DefaultInObject),
      record_field<&WeatherData::daily_dates>("dailyDates", DefaultInObject),
      record_field<&WeatherData::daily_wind_speeds>("dailyWindSpeeds", DefaultInObject),
      record_field<&WeatherData::daily_wind_directions>("dailyWindDirections", DefaultInObject),
      record_field<&WeatherData::daily_precipitation>("dailyPrecipitation", DefaultInObject),
      record_field<&WeatherData::daily_precipitation_chances>("dailyPrecipitationChances",
                                                              DefaultInObject),
      record_field<&WeatherData::sunrise>("sunrise", DefaultInObject),
      record_field<&WeatherData::sunset>("sunset", DefaultInObject),
      record_field<&WeatherData::rainfall_amount>("rainfallAmount", Default),
      record_field<&WeatherData::snowfall_amount>("snowfallAmount", Default),
      record_field<&WeatherData::moonrise>("moonrise", Default),
      record_field<&WeatherData::moonset>("moonset", Default),
      record_field<&WeatherData::precipitation_chance>("precipitationChance", Default),
      record_field<&WeatherData::cloud_cover>("cloudCover", Default),
      record_field<&WeatherData::visibility>("visibility", Default),
      record_field<&WeatherData::wind_direction>("windDirection", Default),
      record_field<&WeatherData::dew_point>("dewPoint", Default),
      record_field<&WeatherData::uv_index>("uvIndex", Default),
      record_field<&WeatherData::pressure>("pressure", Default),
      record_field<&WeatherData::pressure_direction>("pressureDirection", Default),
  });
};

// Adds no check of its own. The outcome is a JsonReading and not a bare WeatherData, so a caller
// has to look at it before using the data.
JsonReading<WeatherData> read_weather_data(const Json& value) {
  return read_json<WeatherData>(value);
}

}  // namespace calculator
