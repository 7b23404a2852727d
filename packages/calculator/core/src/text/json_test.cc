/*
 * Pins the exact text that write_json produces for numbers, nested values, sorted keys and
 * escapes.
 */
#include "text/json.h"

#include <limits>

#include <gtest/gtest.h>

namespace calculator {
namespace {

// Several cases stand at the limits of plain notation: 0.00001 is still plain but 0.000001 becomes
// "1e-6", and 1e15 is plain but 1e16 becomes "1e+16".
TEST(WriteJson, NumbersShowWhetherTheyAreDoubles) {
  const std::pair<Json, std::string_view> cases[] = {
      {5, "5"},
      {-2147483648, "-2147483648"},
      {std::numeric_limits<std::uint64_t>::max(), "18446744073709551615"},
      {0.0, "0.0"},
      {7.0, "7.0"},
      {42.5, "42.5"},
      {-123.456, "-123.456"},
      {0.1, "0.1"},
      {0.00001, "0.00001"},
      {0.000012345, "0.000012345"},
      {0.000001, "1e-6"},
      {2.5e-10, "2.5e-10"},
      {4294967296.0, "4294967296.0"},
      {1e15, "1000000000000000.0"},
      {1234567890123456.7, "1234567890123456.8"},
      {1e16, "1e+16"},
      {-1.5e300, "-1.5e+300"},
      {5e-324, "5e-324"},
      {std::numeric_limits<double>::infinity(), "null"},
      {std::numeric_limits<double>::quiet_NaN(), "null"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(write_json(value), text);
}

// "é" sorts last because its UTF-8 bytes are greater than those of ASCII letters. The slash, 0x7f
// and characters beyond ASCII must come out unescaped.
TEST(WriteJson, CompactWithSortedKeysAndFewEscapes) {
  const Json value = {{"é", nullptr},
                      {"a", {true, false, Json::array(), Json::object()}},
                      {"Z", "\"\\/\b\t\n\f\r\x01\x1f\x7fé😀"}};
  EXPECT_EQ(write_json(value),
            "{\"Z\":\"\\\"\\\\/\\b\\t\\n\\f\\r\\u0001\\u001f\x7fé😀\","
            "\"a\":[true,false,[],{}],\"é\":null}");
}

}  // namespace
}  // namespace calculator
