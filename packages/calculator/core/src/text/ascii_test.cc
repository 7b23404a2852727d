/*
 * Shows that A to Z match in either case, while accented letters keep theirs and count as
 * different.
 */
#include "text/ascii.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Ascii, OnlyTheLettersAToZHaveACase) {
  EXPECT_TRUE(equal_ignoring_case("Km", "kM"));
  EXPECT_FALSE(equal_ignoring_case("km", "kms"));
  EXPECT_FALSE(equal_ignoring_case("É", "é"));
  EXPECT_EQ(to_ascii_lower("ÉTÉ 5 KM"), "ÉtÉ 5 km");
}

}  // namespace
}  // namespace calculator
