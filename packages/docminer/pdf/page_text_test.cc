/*
 * Places strings on a page as evenly spaced letters and compares what text_of makes of them. The
 * cases cover blanks and paragraphs, accents, words divided at line ends, right-to-left order and
 * Khmer word breaks. Since letters are 10 high, a difference of 12 between baselines is a line
 * distance of 1.2 sizes in page_text.cc.
 */
#include "docminer/pdf/page_text.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

/// A string whose letters are 6 wide and 10 high.
struct Drawn {
  float left;
  float baseline;
  std::u16string_view text;
};

std::string read(const std::vector<Drawn>& strings) {
  std::vector<Letter> letters;
  for (auto [left, baseline, text] : strings) {
    for (const char16_t letter : text) {
      letters.push_back({{letter}, 0, left, left + 6, baseline, 10});
      left += 6;
    }
  }
  return text_of(std::move(letters));
}

TEST(PageText, IsReadFromWhereTheLettersStand) {
  EXPECT_EQ(read({{60, 10, u"world"}, {0, 10, u"Hello"}, {36, 10, u"you"}}), "Hello you world");
  // "two" stands 12 below "one" and stays in its paragraph; "three" stands above "two", and "four"
  // 36 below "three", so each starts a new one.
  EXPECT_EQ(read({{0, 10, u"one"}, {0, 22, u"two"}, {60, 10, u"three"}, {60, 46, u"four"}}),
            "one\ntwo\n\nthree\n\nfour");
  EXPECT_EQ(read({{0, 10, u"bold"}, {0.3F, 10, u"bold"}}), "bold");
  EXPECT_EQ(read({{0, 10, u"Frankfurt"}, {30, 10, u"Berlin"}, {90, 10, u"Rome"}}),
            "Frankfurt\n\nBerlin Rome")
      << "too long for its cell";
  // Gaps of 1.5 within a word add no blank; the gap of 4.5 between "e" and "g" does.
  EXPECT_EQ(read({{0, 10, u"w"}, {7.5F, 10, u"e"}, {18, 10, u"g"}, {25.5F, 10, u"o"}}), "we go");
  EXPECT_EQ(read({{0, 10, u"x"}, {6, 6, u"2"}, {12, 10, u"y"}}), "x2y");
}

TEST(PageText, HasAccentsOnTheirLetters) {
  EXPECT_EQ(read({{0, 10, u"f"}, {6, 10, u"¨"}, {6, 10, u"u"}, {12, 10, u"r ~ c"}, {36, 10, u"¸"}}),
            "für ~ ç");
  EXPECT_EQ(read({{0, 10, u"na"}, {12, 10, u"¨"}, {12, 10, u"ıf"}}), "naïf");
  EXPECT_EQ(read({{0, 10, u"ดี"}, {9, 10, u"มาก"}}), "ดีมาก");
}

TEST(PageText, JoinsDividedWords) {
  EXPECT_EQ(read({{0, 10, u"a ship-"}, {0, 22, u"ment"}}), "a shipment");
  EXPECT_EQ(read({{0, 10, u"SHIP-"}, {0, 22, u"MENT"}}), "SHIPMENT");
  EXPECT_EQ(read({{0, 10, u"USB-"}, {0, 22, u"Kabel"}}), "USB-Kabel");
  EXPECT_EQ(read({{0, 10, u"due-to-"}, {0, 22, u"day"}}), "due-to-day");
  EXPECT_EQ(read({{0, 10, u"ein- "}, {0, 22, u"und aus"}}), "ein-\nund aus");
  EXPECT_EQ(read({{0, 10, u"本当にこれらのメッセージを削除しま"}, {0, 22, u"すか"}}),
            "本当にこれらのメッセージを削除しますか");
  EXPECT_EQ(read({{0, 10, u"東京"}, {0, 22, u"大阪"}}), "東京\n大阪");
}

TEST(PageText, IsInReadingOrder) {
  EXPECT_EQ(read({{0, 10, u"peace: םולש 12"}}), "peace: 12 שלום");
  EXPECT_EQ(read({{0, 10, u"(םירפס 12.5) םע םולש"}}), "שלום עם (12.5 ספרים)");
  EXPECT_EQ(read({{24, 10, u"ש"}, {18, 10, u"ל"}, {12, 10, u"ו"}, {6, 10, u"ם"}}), "שלום");
}

TEST(PageText, DividesKhmerWordsThatNobodyDivided) {
  EXPECT_EQ(read({{0, 10, u"រូបភាពដែលមាន"}}), "រូបភាព\u200bដែល\u200bមាន");
  EXPECT_EQ(read({{0, 10, u"រូបភាព\u200bដែលមាន"}}), "រូបភាព\u200bដែលមាន");
}

}  // namespace
}  // namespace docminer
