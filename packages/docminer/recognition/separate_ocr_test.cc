/*
 * Checks that blank text counts as none, while blanks around real text are kept.
 */
#include "docminer/recognition/separate_ocr.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

TEST(SeparateOcr, BlankTextIsNone) {
  EXPECT_TRUE(std::holds_alternative<ocr::Empty>(ocr_outcome("   \n")));
  EXPECT_EQ(std::get<ocr::Found>(ocr_outcome("  a ")).text, "  a ");
}

}  // namespace
}  // namespace docminer
