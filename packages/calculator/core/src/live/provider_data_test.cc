/*
 * Checks how fetched JSON is decoded, through the one public function for it. The first test runs
 * tables of broken input and compares whole messages, so wording, prefix and the choice among
 * several faults are all fixed by it. The second decodes input that is incomplete but allowed and
 * looks at what fills the gaps. The requests are default-made, because only their type picks the
 * decoder.
 */
#include "live/provider_data.h"

#include <gtest/gtest.h>

#include "text/json.h"

namespace calculator {
namespace {

// Gives an empty text when the decoding succeeds, so a case whose input is accepted by mistake
// shows up as a mismatch with its message.
std::string fault(const ExternalRequest& request, const char* fetched) {
  const auto data = deserialize_provider_data(request, Json::parse(fetched));
  return data ? "" : data.error();
}

// Throws when decoding fails, from value(), or when the record is of another kind, from std::get;
// either way the test fails instead of going on with wrong data.
template <class Data>
Data decode(const ExternalRequest& request, const char* fetched) {
  return std::get<Data>(deserialize_provider_data(request, Json::parse(fetched)).value());
}

TEST(ProviderData, SaysWhatIsWrong) {
  struct Case {
    const char* fetched;
    const char* fault;
  };
  struct Table {
    ExternalRequest request;
    std::string_view prefix;
    std::vector<Case> cases;
  };
  // Many inputs have more than one thing wrong, which fixes the order of the checks. With price
  // "x" and currency 5 the currency is reported, although price comes first in both the text and
  // the field table. A wrong "extended" is reported before the missing price. In arrays the length
  // reported for a missing element is the index of the first one that can't be filled in, not the
  // size of the array: [21,"Clear",null] has three elements but gives 4, the index of the
  // humidity, since the flag for night at index 3 may be missing.
  const Table tables[] = {
      {StockRequest{},
       "Invalid stock provider data: ",
       {
           {R"({"status":"found"})", "missing field `price`"},
           {R"({"price":1,"currency":"USD"})", "missing field `status`"},
           {R"({"status":"Found"})", "unknown variant `Found`, expected `found` or `not-found`"},
           {R"({"status":1})", "invalid type: integer `1`, expected variant identifier"},
           {R"({"status":"found","price":"x","currency":5})",
            "invalid type: integer `5`, expected a string"},
           {R"({"status":"found","price":1,"currency":"USD","delayed":null})",
            "invalid type: null, expected a boolean"},
           {R"({"status":"found","extended":7})",
            "invalid type: integer `7`, expected struct StockExtended"},
           {R"({"status":"found","extended":[]})",
            "invalid length 0, expected struct StockExtended with 3 elements"},
           {R"({"status":"found","extended":[3,null,"post",1]})",
            "invalid length 4, expected 3 elements in sequence"},
           {"[]", "missing field `status`"},
           {R"(["found",12.5])",
            "invalid length 1, expected struct variant StockData::Found with 10 elements"},
           {R"(["not-found",1])", "invalid length 1, expected 0 elements in sequence"},
           {R"(["found",1,"USD",null,null,null,null,null,false,null,null,9])",
            "invalid length 11, expected 10 elements in sequence"},
           {R"("x")", "invalid type: string \"x\", expected internally tagged enum StockData"},
       }},
      {FlightRequest{},
       "Invalid flight provider data: ",
       {
           {R"({"status":"found"})", "missing field `route`"},
           {R"(["found"])",
            "invalid length 0, expected struct variant FlightData::Found with 1 element"},
           {R"(["found",{},1])", "invalid length 2, expected 1 element in sequence"},
       }},
      {TravelTimeRequest{},
       "Invalid travel time provider data: ",
       {
           {"{}", "missing field `estimates`"},
           {"[[]]", "invalid length 1, expected struct TravelTimeData with 3 elements"},
           {R"({"estimates":[{"seconds":1}]})", "missing field `mode`"},
           {R"({"estimates":[{"mode":"Driving"}]})",
            "unknown variant `Driving`, expected one of `walking`, `driving`, `transit`"},
           {R"({"estimates":[{"mode":{}}]})", "invalid value: map, expected map with a single key"},
           {R"({"estimates":[{"mode":{"driving":1}}]})",
            "invalid type: integer `1`, expected unit"},
           {R"({"estimates":[{"mode":5}]})", "invalid type: integer `5`, expected string or map"},
           {R"({"estimates":[["walking",300,1]]})",
            "invalid length 3, expected fewer elements in array"},
       }},
      {PlaceRequest{},
       "Invalid place provider data: ",
       {
           {R"({"name":"S"})", "missing field `timeZone`"},
           {R"(["S",48.85,2,"UTC"])", "invalid type: floating point `48.85`, expected a string"},
           {R"(["S","UTC"])", "invalid length 2, expected struct PlaceData with 4 elements"},
       }},
      {HistoricalRateRequest{},
       "Invalid historical currency provider data: ",
       {
           {R"({"Rate":1})", "missing field `rate`"},
           {R"({"rate":"1"})", "invalid type: string \"1\", expected a number"},
           {"[]", "invalid length 0, expected struct HistoricalCurrencyRateData with 1 element"},
       }},
      {WeatherRequest{},
       "Invalid weather provider data: ",
       {
           {"{}", "missing field `temperature`"},
           {R"({"condition":5,"temperature":"x"})", "invalid type: integer `5`, expected a string"},
           {R"({"hourlyTimes":[true]})", "invalid type: boolean `true`, expected a string"},
           {R"({"hourlyTemperatures":[1,null]})", "invalid type: null, expected a number"},
           {R"([21,"Clear",null])",
            "invalid length 4, expected struct WeatherData with 43 elements"},
           {"null", "invalid type: null, expected struct WeatherData"},
       }},
  };
  // The prefix is kept once for each table, as it depends on the kind of request alone. The input
  // is printed on failure to tell the cases apart.
  for (const auto& [request, prefix, cases] : tables) {
    for (const auto& [fetched, message] : cases) {
      EXPECT_EQ(fault(request, fetched), std::string(prefix) + message) << fetched;
    }
  }
}

TEST(ProviderData, FillsInWhatIsLeftOut) {
  // The array ends after the symbol, so the seven fields behind it take their defaults; the null
  // symbol comes out as empty too.
  const auto quote = *decode<StockData>(StockRequest{}, R"(["found",12,"USD",null])");
  EXPECT_EQ(quote.price, 12);
  EXPECT_FALSE(quote.delayed || quote.symbol || quote.chart);
  // The price is of the wrong type, but a status of "not-found" keeps it from being read.
  EXPECT_FALSE(decode<StockData>(StockRequest{}, R"({"status":"not-found","price":[]})"));
  // A route of null still counts as a route, whereas the first test shows that a missing one is a
  // fault.
  EXPECT_TRUE(decode<FlightData>(FlightRequest{}, R"({"status":"found","route":null})"));
  // The object form of a mode, with null as the value of its only key.
  const auto travel = decode<TravelTimeData>(
      TravelTimeRequest{}, R"({"estimates":[{"mode":{"transit":null},"seconds":9}]})");
  EXPECT_EQ(travel.estimates[0].mode, TravelMode::Transit);

  // The array form of a weather record: ten values, then 21 nulls, which makes 31 of the 43
  // elements. The last twelve, from the rainfall on, are left off and must be filled in.
  Json array = {21, "Clear", nullptr, false, 0.65, 3, 20, "Paris", 48, 2};
  for (int i = 10; i < 31; ++i) array.push_back(nullptr);
  // Index 16 holds the hourly wind speeds, a list that may have null for single hours.
  array[16] = {1.5, nullptr};
  const auto weather = decode<WeatherData>(WeatherRequest{}, array.dump().c_str());
  // Longitude is the tenth element, so a value of 2 shows that none of the fields before it has
  // shifted.
  EXPECT_EQ(weather.longitude, 2);
  EXPECT_EQ(weather.hourly_wind_speeds, (OptionalNumberList{1.5, std::nullopt}));
  EXPECT_EQ(weather.hourly_times, std::nullopt);
}

}  // namespace
}  // namespace calculator
