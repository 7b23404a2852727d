#include "engine/engine.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

/// Readers call each other; none may do so once for every word of a line.
TEST(Engine, LongLinesLeaveTheStackAlone) {
  CalculatorConfig config;
  config.locale = parse_locale_tag("en-US");
  config.clock = std::make_shared<FixedClock>(absl::UnixEpoch(), TimeZone());
  for (const std::string_view phrase : {"(", "- ", "date "}) {
    std::string line;
    for (int i = 0; i < 100'000; ++i) line += phrase;
    EXPECT_FALSE(evaluate_request(config, line)) << phrase;
  }
}

}  // namespace
}  // namespace calculator
