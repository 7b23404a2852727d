// What the host's fetchers answer, decoded from their JSON.
#pragma once

#include <expected>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "live/external_request.h"
#include "places/place.h"
#include "text/json_fwd.h"

namespace calculator {

// Both fields have to be in the JSON. A missing mode is a fault and doesn't fall back to the
// Driving set here.
struct TravelTimeEstimate {
  TravelMode mode = TravelMode::Driving;
  double seconds = 0;
};
struct TravelTimeData {
  std::vector<TravelTimeEstimate> estimates;
  // Nothing when the key is left out of the object; only the estimates are required there.
  std::optional<std::string> origin_time_zone;
  std::optional<std::string> destination_time_zone;
};

// Only the price is required; a time or session that is left out or null stays empty.
struct StockExtended {
  double price = 0;
  std::optional<double> time;
  std::optional<std::string> session;
};
// Price and currency are required when a stock is found; the rest may be missing.
struct StockQuote {
  double price = 0;
  std::string currency;
  std::optional<std::string> symbol;
  std::optional<std::string> name;
  std::optional<std::string> exchange;
  std::optional<double> previous_close;
  std::optional<double> time;
  // Not optional like its neighbours: left out it is false, but a null in the JSON is a fault.
  bool delayed = false;
  std::optional<StockExtended> extended;
  // The optional tells whether there is a chart, and the pointer lets copies of the quote share
  // one document that can't be changed through it.
  std::optional<std::shared_ptr<const Json>> chart;  // passed on as it is
};
using StockData = std::optional<StockQuote>;  // nothing when no stock matches

struct Flight {
  // The key has to be there for a flight that was found, but its value may be null.
  std::shared_ptr<const Json> route;  // passed on as it is
};
using FlightData = std::optional<Flight>;  // nothing when there is no such flight

struct HistoricalRateData {
  // How much of the target currency one unit of the source currency buys: answer_past_rate
  // multiplies the amount by it. A rate of zero or less decodes without a fault and is refused
  // there.
  double rate = 0;
};

using NumberList = std::vector<double>;
using OptionalNumberList = std::vector<std::optional<double>>;
using TextList = std::vector<std::string>;

/// Units are those of the host's interface: degrees Celsius, metres per second, millimetres;
/// chances, humidity and cloud cover are fractions.
struct WeatherData {
  double temperature = 0;
  std::string condition;
  std::optional<std::string> condition_code;
  bool is_night = false;
  double humidity = 0;
  double wind_speed = 0;
  double feels_like = 0;
  std::string location;
  double latitude = 0;
  double longitude = 0;
  std::optional<std::string> time_zone;
  // A null among the numbers is a fault here: [1,null] fails with "expected a number".
  std::optional<NumberList> hourly_temperatures;
  std::optional<TextList> hourly_condition_codes;
  std::optional<TextList> hourly_conditions;
  std::optional<std::vector<bool>> hourly_is_night;
  std::optional<TextList> hourly_times;
  // Single hours may be null: [1.5,null] stays two elements long with nothing in the second, so
  // later hours keep their index.
  std::optional<OptionalNumberList> hourly_wind_speeds;
  std::optional<OptionalNumberList> hourly_wind_directions;
  std::optional<OptionalNumberList> hourly_precipitation;
  std::optional<OptionalNumberList> hourly_precipitation_chances;
  // The type doesn't tie the lengths of the daily lists to one another, and each may be absent
  // alone; code that pairs them by index has to check both.
  std::optional<NumberList> daily_high_temperatures;
  std::optional<NumberList> daily_low_temperatures;
  std::optional<TextList> daily_condition_codes;
  std::optional<TextList> daily_conditions;
  std::optional<TextList> daily_dates;
  std::optional<OptionalNumberList> daily_wind_speeds;
  std::optional<OptionalNumberList> daily_wind_directions;
  std::optional<OptionalNumberList> daily_precipitation;
  std::optional<OptionalNumberList> daily_precipitation_chances;
  std::optional<std::string> sunrise;
  std::optional<std::string> sunset;
  std::optional<double> rainfall_amount;
  std::optional<double> snowfall_amount;
  std::optional<std::string> moonrise;
  std::optional<std::string> moonset;
  std::optional<double> precipitation_chance;
  std::optional<double> cloud_cover;
  std::optional<double> visibility;
  std::optional<double> wind_direction;
  std::optional<double> dew_point;
  std::optional<double> uv_index;
  std::optional<double> pressure;
  std::optional<std::string> pressure_direction;
};

using ProviderData = std::variant<TravelTimeData, FlightData, WeatherData, FetchedPlace,
                                  HistoricalRateData, StockData>;

/// Decodes what was fetched for a request, or says what is wrong with it.
std::expected<ProviderData, std::string> deserialize_provider_data(const ExternalRequest& request,
                                                                   const Json& fetched);

}  // namespace calculator
