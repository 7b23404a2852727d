/*
 * Writes requests as the JSON objects that fetchers receive, and spells travel modes and dates for
 * them. The variant's alternative selects an overload of to_json_object, which starts with "type"
 * and the required members and then adds the optional ones that are set. Enum values become words
 * through tables indexed by their number.
 */
#include "live/external_request.h"

#include <cmath>
#include <string_view>

#include <fmt/format.h>

#include "text/json.h"

namespace calculator {
namespace {

// The entries of these three tables follow the order of the enumerators in the header: Transit has
// the value 2 and so gives "transit". A change of order on one side alone would send the wrong
// word.
constexpr std::string_view kTravelModes[] = {"walking", "driving", "transit"};
constexpr std::string_view kForecastPeriods[] = {"tomorrow", "thisWeekend"};
constexpr std::string_view kPlaceFunctions[] = {"currentTime", "lookup"};

// The index isn't checked, so a new enumerator needs its table entry too.
template <class Choice, std::size_t count>
std::string_view name_of(const std::string_view (&names)[count], Choice choice) {
  return names[static_cast<std::size_t>(choice)];
}

/// Members without a value are left out.
template <class T>
void add(Json& object, const char* name, const std::optional<T>& value) {
  // Presence is tested, not the value: 0 hours ahead is still written.
  if (value) object[name] = *value;
}
// Chosen over the template for doubles. JSON has no NaN or infinity, so such a number is written
// as null, while a missing one leaves no member at all.
void add(Json& object, const char* name, const std::optional<double>& value) {
  if (value) object[name] = std::isfinite(*value) ? Json(*value) : Json();
}
// False is left out, so an absent flag stands for false.
void add_flag(Json& object, const char* name, bool value) {
  if (value) object[name] = true;
}

Json place_to_json(const TravelPlace& place) {
  Json result = {{"name", place.name}};
  add(result, "latitude", place.latitude);
  add(result, "longitude", place.longitude);
  add(result, "timeZone", place.time_zone);
  return result;
}

Json to_json_object(const TravelTimeRequest& request) {
  Json result = {{"type", "travelTime"},
                 {"origin", place_to_json(request.origin)},
                 {"destination", place_to_json(request.destination)}};
  if (request.mode) result["mode"] = travel_mode_name(*request.mode);
  add_flag(result, "asValue", request.as_value);
  return result;
}

Json to_json_object(const FlightRequest& request) {
  Json result = {{"type", "flight"}, {"designator", request.designator}};
  add(result, "date", request.date);
  return result;
}

Json to_json_object(const WeatherRequest& request) {
  Json result = {{"type", "weather"},
                 {"function", weather_function_name(request.function)},
                 {"location", request.location}};
  if (request.forecast_period) {
    result["forecastPeriod"] = name_of(kForecastPeriods, *request.forecast_period);
  }
  add(result, "hoursAhead", request.hours_ahead);
  add_flag(result, "asValue", request.as_value);
  add(result, "displayLocation", request.display_location);
  add(result, "timeZone", request.time_zone);
  add(result, "latitude", request.latitude);
  add(result, "longitude", request.longitude);
  return result;
}

Json to_json_object(const PlaceRequest& request) {
  return {{"type", "place"},
          {"function", name_of(kPlaceFunctions, request.function)},
          {"location", request.location}};
}

Json to_json_object(const HistoricalRateRequest& request) {
  return {{"type", "historicalCurrencyRate"},
          {"from", request.from},
          {"to", request.to},
          {"date", request.date}};
}

Json to_json_object(const StockRequest& request) {
  Json result = {{"type", "stock"}, {"symbol", request.symbol}};
  add_flag(result, "search", request.search);
  add_flag(result, "asValue", request.as_value);
  return result;
}

}  // namespace

std::string_view travel_mode_name(TravelMode mode) { return name_of(kTravelModes, mode); }

std::string request_date(CivilDate date) {
  // The padding keeps the width fixed: year 2026, month 6, day 1 gives "2026-06-01".
  return fmt::format("{:04}-{:02}-{:02}", date.year, date.month, date.day);
}

Json request_to_json(const ExternalRequest& request) {
  // Each alternative of the variant needs its own overload above; without one this doesn't
  // compile.
  return std::visit([](const auto& each) { return to_json_object(each); }, request);
}

}  // namespace calculator
