/*
 * Fixes the texts and the direction told for a change of price, above all around the smallest move
 * that counts, and the null for an earlier price of zero.
 */
#include <gtest/gtest.h>

#include "live/live.h"
#include "text/json.h"

namespace calculator {
namespace {

TEST(StockChange, SaysWhatMovesByAHundredthOfAPercent) {
  struct Row {
    Decimal current;
    std::string_view change;
  };
  CalculatorConfig config;
  config.locale = parse_locale_tag("en-US");
  // The earlier price is 100, so the change in dollars is also the percentage. The last three rows
  // are ties: ratios go to the even digit, 0.00005 to 0 and 0.00025 to 0.0002, while 0.025 dollars
  // become $0.03.
  for (const auto& [current, change] : {
           Row{101.5_dec, R"(["+$1.50","+1.5%","up"])"},
           Row{99, R"(["-$1.00","-1%","down"])"},
           Row{100.005_dec, R"(["$0.01","0%","flat"])"},
           Row{100.015_dec, R"(["+$0.02","+0.02%","up"])"},
           Row{100.025_dec, R"(["+$0.03","+0.02%","up"])"},
       }) {
    const Json told = stock_change_direction(current, 100, "USD", config);
    const Json members = {told.at("change"), told.at("changePercent"), told.at("direction")};
    EXPECT_EQ(members.dump(), change) << current.to_string();
  }
  EXPECT_EQ(stock_change_direction(1, 0, "USD", config), nullptr);
}

}  // namespace
}  // namespace calculator
