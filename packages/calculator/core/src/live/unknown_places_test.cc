/*
 * Checks which place names a line makes the program ask for. Each row of a table pairs a line with
 * the names expected from it, and a helper flattens the slots of the rewritten line into one
 * string to compare.
 */
#include "live/unknown_places.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

// Joins the locations in slot order, so two places give "Smallville|Foo Town". A line that isn't
// rewritten gives "nothing", which differs from the empty text of a rewritten line without slots.
std::string names(std::string_view line) {
  CalculatorConfig config;
  config.locale = parse_locale_tag("en-US");
  config.clock = std::make_shared<FixedClock>(absl::UnixEpoch(), TimeZone());
  const auto rewritten = find_unknown_places(line, config);
  if (!rewritten) return "nothing";
  std::string text;
  for (const DataSlot& slot : rewritten->slots) {
    if (!text.empty()) text += '|';
    // std::get throws for a slot with another kind of request, so such a slot can't pass
    // unnoticed.
    text += std::get<PlaceRequest>(slot.request).location;
  }
  return text;
}

TEST(UnknownPlaces, AreWhatALineCannotBeReadWithout) {
  struct Row {
    std::string_view line;
    std::string_view names;
  };
  for (const auto& [line, expected] : {
           Row{"time in Smallville", "Smallville"},
           Row{"time in London", "nothing"},
           Row{"time in Springfield, Vermont", "Springfield, Vermont"},
           Row{"time in Winston-Salem", "Winston-Salem"},
           Row{"time in Trinidad and Tobagos", "Trinidad and Tobagos"},
           Row{"time in Jackson, MS", "Jackson, MS"},
           Row{"time in Friday Harbor", "Friday Harbor"},
           Row{"distance between Trinidad and Tobago", "Trinidad|Tobago"},
           Row{"latitude of France", "France"},
           Row{"time difference between Smallville and Foo Town", "Smallville|Foo Town"},
           Row{"location of 10 Downing Street", "10 Downing Street"},
           Row{"time in 42", "nothing"},
           Row{"date in 5 days", "nothing"},
           Row{"difference between 10 km and 5 km", "nothing"},
           Row{"2 + 2", "nothing"},
       }) {
    EXPECT_EQ(names(line), expected) << line;
  }
}

}  // namespace
}  // namespace calculator
