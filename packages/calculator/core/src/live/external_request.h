// The outside data that a line needs, as the host's fetchers are asked for it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "context/weather_function.h"
#include "text/highlight.h"
#include "text/json_fwd.h"
#include "time/civil.h"

namespace calculator {

enum class TravelMode : std::uint8_t { Walking, Driving, Transit };
/// "walking", "driving", "transit"
std::string_view travel_mode_name(TravelMode mode);

enum class ForecastPeriod : std::uint8_t { Tomorrow, ThisWeekend };
enum class PlaceFunction : std::uint8_t { CurrentTime, Lookup };

struct TravelPlace {
  std::string name;  // "here" when none was named
  std::optional<double> latitude = {};
  std::optional<double> longitude = {};
  std::optional<std::string> time_zone = {};
  friend bool operator==(const TravelPlace&, const TravelPlace&) = default;
};

struct TravelTimeRequest {
  TravelPlace origin;
  TravelPlace destination;
  std::optional<TravelMode> mode = {};
  bool as_value = false;  // part of a longer expression
  friend bool operator==(const TravelTimeRequest&, const TravelTimeRequest&) = default;
};

struct FlightRequest {
  std::string designator;
  std::optional<std::string> date = {};  // "2026-06-10"
  friend bool operator==(const FlightRequest&, const FlightRequest&) = default;
};

struct WeatherRequest {
  WeatherFunction function = WeatherFunction::Conditions;
  std::optional<ForecastPeriod> forecast_period = {};
  std::optional<std::uint32_t> hours_ahead = {};
  bool as_value = false;
  std::string location;  // "here" when none was named
  std::optional<std::string> display_location = {};
  std::optional<std::string> time_zone = {};
  std::optional<double> latitude = {};
  std::optional<double> longitude = {};
  friend bool operator==(const WeatherRequest&, const WeatherRequest&) = default;
};

struct PlaceRequest {
  std::string location;
  PlaceFunction function = PlaceFunction::CurrentTime;
  friend bool operator==(const PlaceRequest&, const PlaceRequest&) = default;
};

struct HistoricalRateRequest {
  std::string from;
  std::string to;
  std::string date;
  friend bool operator==(const HistoricalRateRequest&, const HistoricalRateRequest&) = default;
};

struct StockRequest {
  std::string symbol;
  bool search = false;
  bool as_value = false;
  friend bool operator==(const StockRequest&, const StockRequest&) = default;
};

using ExternalRequest = std::variant<TravelTimeRequest, FlightRequest, WeatherRequest, PlaceRequest,
                                     HistoricalRateRequest, StockRequest>;

/// A day as requests name it: "2026-06-10".
std::string request_date(CivilDate date);

/// The object that the fetcher gets; its "type" names the kind.
Json request_to_json(const ExternalRequest& request);

struct RequestCollection {
  std::vector<ExternalRequest> requests;
  std::optional<HighlightList> tokens;  // the line cut up for highlighting, if it needs anything
};

}  // namespace calculator
