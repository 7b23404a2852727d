#include "docminer/pdf/reading_order.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

/// Letters drawn from left to right. One behind "+" shares the sign before it, one behind "<"
/// stands to the left of the last.
std::u32string read(std::u32string_view drawn) {
  std::vector<Letter> line;
  float end = 0;
  for (std::size_t at = 0; at < drawn.size(); ++at) {
    if (drawn[at] == '<') {
      end -= 2;
    } else if (drawn[at] == '+') {
      line.push_back({drawn[++at], end + 0.01F, 0});
    } else {
      line.push_back({drawn[at], end++, 1});
    }
  }
  put_in_reading_order(line);
  std::u32string text;
  for (const Letter& letter : line) text += letter.character;
  return text;
}

TEST(ReadingOrder, TurnsWhatIsReadFromRightToLeft) {
  EXPECT_EQ(read(U"peace: םולש 12"), U"peace: שלום 12");
  EXPECT_EQ(read(U"םירפס 12.5 םע םולש"), U"שלום עם 12.5 ספרים");
  EXPECT_EQ(read(U" םולש<<<<<12<<<.םלוע "), U"שלום 12 עולם.") << "drawn in three pieces";
  EXPECT_EQ(read(U"مل+اس"), U"سلام");
  EXPECT_EQ(read(U"ש<ל<ו<ם"), U"שלום") << "it was drawn as it is read";
  EXPECT_EQ(read(U"+אבגד"), U"אדגב") << "half a sign";
}

}  // namespace
}  // namespace docminer
