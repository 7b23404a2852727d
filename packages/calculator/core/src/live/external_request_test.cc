/*
 * Checks the JSON form of travel, weather, place and stock requests. Expected texts are parsed
 * before the comparison, so the line breaks and spaces in the raw strings don't matter.
 */
#include "live/external_request.h"

#include <limits>

#include <gtest/gtest.h>

#include "text/json.h"

namespace calculator {
namespace {

TEST(ExternalRequest, ShowsOnlyWhatItHas) {
  // The weather case holds the edges: 0 hours ahead is kept, a NaN latitude turns into null, and
  // the unset longitude is absent. The travel and stock cases show that false flags leave no
  // member.
  const std::pair<ExternalRequest, const char*> cases[] = {
      {TravelTimeRequest{{"here", {}, {}, {}}, {"York", 53.5, -1.0, "Europe/London"}, {}, false},
       R"({"destination":{"latitude":53.5,"longitude":-1.0,"name":"York",
           "timeZone":"Europe/London"},"origin":{"name":"here"},"type":"travelTime"})"},
      {WeatherRequest{WeatherFunction::DewPoint,
                      ForecastPeriod::ThisWeekend,
                      0,
                      true,
                      "Oslo",
                      {},
                      {},
                      std::numeric_limits<double>::quiet_NaN(),
                      {}},
       R"({"asValue":true,"forecastPeriod":"thisWeekend","function":"dewPoint","hoursAhead":0,
           "latitude":null,"location":"Oslo","type":"weather"})"},
      {PlaceRequest{"Oslo", PlaceFunction::Lookup},
       R"({"function":"lookup","location":"Oslo","type":"place"})"},
      {StockRequest{"AAPL", true, false}, R"({"search":true,"symbol":"AAPL","type":"stock"})"},
  };
  for (const auto& [request, json] : cases) EXPECT_EQ(request_to_json(request), Json::parse(json));
}

}  // namespace
}  // namespace calculator
