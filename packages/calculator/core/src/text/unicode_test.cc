/*
 * Pins down how text passes between UTF-8 and characters, and how characters are classed, change
 * case and are trimmed. Broken bytes must turn into U+FFFD instead of failing. The tests share no
 * state, so their order does not matter.
 */
#include "text/unicode.h"

#include <gtest/gtest.h>

namespace calculator {
namespace {

TEST(Unicode, TextSurvivesTheWayToCharactersAndBack) {
  const std::string text = "5 km·ß€𞤅";
  EXPECT_EQ(utf8_to_characters(text), U"5 km·ß€𞤅");
  EXPECT_EQ(characters_to_utf8(utf8_to_characters(text)), text);
  EXPECT_EQ(count_characters(text), 8u);
}

TEST(Unicode, BytesThatAreNoUtf8BecomeReplacementCharacters) {
  // An invalid byte, two sequences cut short and a lone continuation byte: each piece gives one
  // U+FFFD, however many bytes it has. Trimming must leave such bytes alone.
  for (const std::string_view bytes : {"\xff", "\xe2\x82", "\xf0\x9e\xa4", "\x80"}) {
    EXPECT_EQ(utf8_to_characters(bytes), U"\uFFFD");
    EXPECT_EQ(count_characters(bytes), 1u);
    EXPECT_EQ(trim_white_space(bytes), bytes);
  }
  // 0xE2 announces three bytes, but 0x28 continues nothing, so the bracket must survive as a
  // character of its own.
  EXPECT_EQ(utf8_to_characters("a\xe2\x28"), U"a\uFFFD(");
}

TEST(Unicode, Classes) {
  struct Row {
    char32_t character;
    bool space, letter, letter_or_digit;
  };
  // Digits go beyond 0 to 9: ², ½ and ٣ count too. U+200B is no white space despite its name,
  // while the no-break spaces are.
  for (const Row& row : {
           Row{U'a', false, true, true},
           {U'7', false, false, true},
           {U'_', false, false, false},
           {U'\t', true, false, false},
           {U'\x1f', false, false, false},
           {U'\u00A0', true, false, false},
           {U'\u202F', true, false, false},
           {U'\u200B', false, false, false},
           {U'µ', false, true, true},
           {U'°', false, false, false},
           {U'²', false, false, true},
           {U'½', false, false, true},
           {U'٣', false, false, true},
           {U'語', false, true, true},
       }) {
    EXPECT_EQ(is_white_space(row.character), row.space) << std::uint32_t{row.character};
    EXPECT_EQ(is_letter(row.character), row.letter) << std::uint32_t{row.character};
    EXPECT_EQ(is_letter_or_digit(row.character), row.letter_or_digit)
        << std::uint32_t{row.character};
  }
}

TEST(Unicode, CaseInEveryScript) {
  EXPECT_EQ(to_lower("KM"), "km");
  // The last Σ becomes ς because it ends a word, so lowering a string must look at neighbouring
  // characters.
  EXPECT_EQ(to_lower("ÉTÉ КМ ΟΔΟΣ"), "été км οδος");
  // ß becomes two capitals, so a result can have more characters than its text.
  EXPECT_EQ(to_upper("groß été"), "GROSS ÉTÉ");
  EXPECT_EQ(to_lower(U'K'), U'k');
  EXPECT_EQ(to_lower(U'Š'), U'š');
  EXPECT_EQ(to_lower(U'5'), U'5');
}

TEST(Unicode, TrimsEveryWhiteSpace) {
  EXPECT_EQ(trim_white_space(" \t\u00A0a b\u3000 "), "a b");
  EXPECT_EQ(trim_white_space("\u2003 "), "");
  EXPECT_EQ(trim_white_space(""), "");
}

}  // namespace
}  // namespace calculator
