/*
 * Turns one present reading of a weather record into a value for arithmetic. weather_value picks
 * the field, and the helpers wrap it as a quantity, a percentage or a date. The helpers take
 * optionals and answer a missing reading with error_no_value, so it can't be mistaken for zero;
 * TRY passes such an error up to the caller. The clock matters for precipitation, which is read
 * from the hourly list, and for the times of sun and moon.
 */
#include "live/weather_value.h"

#include <cmath>

#include "live/forecast_time.h"
#include "time/zoned_dates.h"
#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// 21.46 gives 21.5; halves go away from zero.
double round_to_tenth(double value) { return std::round(value * 10) / 10; }

// The first daily entry stands for today; the date it belongs to isn't looked at.
std::optional<double> first(const std::optional<NumberList>& list) {
  if (!list || list->empty()) return std::nullopt;
  return list->front();
}

std::optional<double> present_precipitation(const WeatherData& weather, const Clock& clock) {
  const std::size_t hour = current_forecast_hour(weather, now_at_place(weather, clock));
  const auto& amounts = weather.hourly_precipitation;
  // Nothing comes back if the list is missing, if it is too short for the present hour, or if the
  // entry itself is empty.
  return amounts && hour < amounts->size() ? (*amounts)[hour] : std::nullopt;
}

// Each takes what the record may lack.

Result<Decimal> number(std::optional<double> value) {
  if (!value) return error_no_value();
  return decimal_from_f64(*value);
}

CalcResult temperature(std::optional<double> celsius, UnitRow unit) {
  if (!celsius) return error_no_value();
  // Rounding comes before the conversion, so the result is the exact equivalent of the rounded
  // Celsius value: 21.46 becomes 21.5, which is 70.7 and not 70.628 in Fahrenheit.
  const Decimal value = TRY(number(round_to_tenth(*celsius)));
  return Quantity{TRY(convert_between_units(value, "celsius"_unit, unit)), {unit}};
}

// The unit is attached and nothing is converted, so it must be the one in which the record holds
// the value.
CalcResult measure(std::optional<double> value, UnitRow unit) {
  return Quantity{TRY(number(value)), {unit}};
}

// The number goes into Percentage as it stands, without scaling.
CalcResult percentage(std::optional<double> fraction) { return Percentage{TRY(number(fraction))}; }

/// On the clocks of the place, or on the system's where its zone isn't known.
CalcResult time(const std::optional<std::string>& text, const WeatherData& weather,
                const Clock& clock) {
  const std::optional<absl::Time> instant = parse_timestamp(text.value_or(""));
  if (!instant) return error_no_value();
  const auto zone = find_zone_name(weather.time_zone.value_or(""));
  // The instant goes on in whole milliseconds; finer parts of a second are dropped. The zone
  // decides which date and time of day it shows.
  return Date{TRY(date_value_from_millis_in_zone(
      absl::ToUnixMillis(*instant), zone ? ZoneSpec::named(*zone) : ZoneSpec::system(), clock))};
}

}  // namespace

CalcResult weather_value(WeatherFunction function, const WeatherData& weather,
                         const CalculatorConfig& config) {
  const UnitRow degrees = config.locale.temperature_unit;
  // Dereferenced for each function, so the config must hold a clock even for a question that needs
  // none.
  const Clock& clock = *config.clock;
  // Has no default, so compilers can warn about a function without a case. Each case must return,
  // since running past the switch reaches std::unreachable, which is undefined.
  switch (function) {
    case WeatherFunction::Conditions:
      return error_unsupported("weather conditions in arithmetic");
    case WeatherFunction::CurrentTemperature:
      return temperature(weather.temperature, degrees);
    case WeatherFunction::ApparentTemperature:
      return temperature(weather.feels_like, degrees);
    case WeatherFunction::HighTemperature:
      return temperature(first(weather.daily_high_temperatures), degrees);
    case WeatherFunction::LowTemperature:
      return temperature(first(weather.daily_low_temperatures), degrees);
    case WeatherFunction::Humidity:
      return percentage(weather.humidity);
    case WeatherFunction::WindSpeed:
      // The wind speed is a plain number in the record, not an optional, so it can be rounded
      // before the check for a missing value.
      return measure(round_to_tenth(weather.wind_speed), "metersPerSecond"_unit);
    case WeatherFunction::Sunrise:
      return time(weather.sunrise, weather, clock);
    case WeatherFunction::Sunset:
      return time(weather.sunset, weather, clock);
    case WeatherFunction::RainfallAmount:
      return measure(weather.rainfall_amount, "millimeters"_unit);
    case WeatherFunction::SnowfallAmount:
      return measure(weather.snowfall_amount, "millimeters"_unit);
    case WeatherFunction::Moonrise:
      return time(weather.moonrise, weather, clock);
    case WeatherFunction::Moonset:
      return time(weather.moonset, weather, clock);
    case WeatherFunction::PrecipitationChance:
      return percentage(weather.precipitation_chance);
    case WeatherFunction::Precipitation:
      return measure(present_precipitation(weather, clock), "millimeters"_unit);
    case WeatherFunction::CloudCover:
      return percentage(weather.cloud_cover);
    case WeatherFunction::Visibility:
      return measure(weather.visibility, "meters"_unit);
    case WeatherFunction::WindDirection:
      return measure(weather.wind_direction, "degrees"_unit);
    case WeatherFunction::DewPoint:
      return temperature(weather.dew_point, degrees);
    case WeatherFunction::UvIndex:
      return Number{TRY(number(weather.uv_index))};
    case WeatherFunction::Pressure:
      return measure(weather.pressure, "hectopascals"_unit);
    case WeatherFunction::PressureDirection:
      if (!weather.pressure_direction) return error_no_value();
      // The direction of the pressure is a text, so it bypasses the numeric helpers and checks for
      // absence itself.
      return RawString{*weather.pressure_direction};
  }
  std::unreachable();
}

}  // namespace calculator
