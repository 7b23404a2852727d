/*
 * Pins down which texts parse_flight_designator takes and how it writes them, first with
 * FlightText::Any and then with FlightText::Certain. The helper turns a missing result into
 * "nothing", so hits and refusals compare alike.
 */
#include <gtest/gtest.h>

#include "live/live.h"

namespace calculator {
namespace {

std::string read(std::string_view text, FlightText accepted) {
  return parse_flight_designator(text, accepted).value_or("nothing");
}

TEST(FlightDesignator, IsAnAirlineWithANumber) {
  struct Row {
    std::string_view text;
    std::string_view designator;
  };
  // Some rows differ in one thing only: "flight a12" passes and "A12" doesn't, because the prefix
  // lifts the check for grid cells. "BA12345" has one digit too many, and "BA117AB" one letter.
  for (const auto& [text, designator] : {
           Row{"ba 117", "BA117"},
           Row{"baw117", "BAW117"},
           Row{"U2 8051", "U28051"},
           Row{"9w 5", "9W5"},
           Row{"A3 319", "A3319"},
           Row{"ba 0117 a", "BA0117A"},
           Row{"flight zz 12", "ZZ12"},
           Row{"flight a12", "A12"},
           Row{"zz12", "nothing"},
           Row{"A12", "nothing"},
           Row{"May 12", "nothing"},
           Row{"PI314", "nothing"},
           Row{"BA12345", "nothing"},
           Row{"BA117AB", "nothing"},
           Row{"BA117é", "nothing"},
           Row{"flightBA117", "nothing"},
           Row{"flight 12 34", "nothing"},
           Row{"flight", "nothing"},
           Row{"", "nothing"},
       }) {
    EXPECT_EQ(read(text, FlightText::Any), designator) << text;
  }
}

TEST(FlightDesignator, CanBeRefusedForAnotherMeaning) {
  EXPECT_EQ(read(" BA117 ", FlightText::Certain), "BA117");
  EXPECT_EQ(read("LH400", FlightText::Certain), "LH400");
  // The tab is allowed even here, since the prefix skips the test for inner white space.
  EXPECT_EQ(read("flight 9w\t123", FlightText::Certain), "9W123");
  // "ba 117" fails for its space alone, and "A320" because it is listed as a product.
  for (const std::string_view text :
       {"ba 117", "A320", "A319", "MP3", "PS5", "AM12", "TO1", "SIN30", "MAX2", "KM5", "EST5"}) {
    EXPECT_EQ(read(text, FlightText::Certain), "nothing") << text;
  }
}

}  // namespace
}  // namespace calculator
