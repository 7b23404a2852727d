/*
 * Runs the UTF-8 functions and trimmed over short texts with known results. A row of the first
 * test holds bytes, the length of their valid beginning and the repaired text, so valid_length and
 * to_valid_utf8 are checked on the same input.
 */
#include "base/utf8.h"

#include <gtest/gtest.h>

#include "base/trimmed.h"

namespace {

using namespace std::string_view_literals;

TEST(Utf8, WhatIsNoneIsFoundAndReplaced) {
  struct Row {
    std::string_view bytes;
    std::size_t valid;
    std::string_view text;
  };
  constexpr Row kRows[] = {
      {"", 0, ""},
      {"a\0é€🍏"sv, 11, "a\0é€🍏"sv},
      {"a\xFFz", 1, "a\uFFFDz"},
      {"\xC0\xAF", 0, "\uFFFD\uFFFD"},                      // longer than needed
      {"\xED\xA0\xBCz", 0, "\uFFFDz"},                      // half a surrogate pair
      {"\xF4\x90\x80\x80", 0, "\uFFFD\uFFFD\uFFFD\uFFFD"},  // above U+10FFFF
      {"é\xE2\x82", 2, "é\uFFFD"},                          // torn at the end
      {"\xE2\x82z", 0, "\uFFFDz"},
  };
  for (const auto& [bytes, valid, text] : kRows) {
    EXPECT_EQ(valid_length(bytes), valid) << text;
    EXPECT_EQ(to_valid_utf8(std::string(bytes)), text);
  }
  // The two bytes of é stand at 4095 and 4096, on either side of the end of valid_length's first
  // piece.
  const std::string across_pieces = std::string(4095, 'a') + "é" + std::string(9000, 'a');
  EXPECT_TRUE(is_utf8(across_pieces));
  EXPECT_EQ(valid_length(across_pieces + '\xFF'), across_pieces.size());
}

TEST(Utf8, IsCutBetweenCharacters) {
  for (const auto& [most, expected] : {std::pair(9, "a€b"), {5, "a€b"}, {4, "a€"}, {3, "a"}}) {
    std::string text = "a€b";
    cut_to(text, most);
    EXPECT_EQ(text, expected) << most;
  }
}

TEST(Utf8, LosesWhiteSpaceAtItsEnds) {
  // U+00A0 is white space too, but between letters it stays.
  EXPECT_EQ(trimmed("\u3000\r\n a \u00A0é\u2003\t"), "a \u00A0é");
  EXPECT_EQ(trimmed(" \u0085 "), "");
}

}  // namespace
