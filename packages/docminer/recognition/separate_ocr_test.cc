#include "docminer/recognition/separate_ocr.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

TEST(SeparateOcr, TellsWhyAStepIsUnfinished) {
  const auto text = [](Silence silence) {
    return display_text(unfinished(silence, "OCR", "Windows OCR failed").error());
  };
  EXPECT_EQ(text(Silence::TookTooLong),
            "Media processing error: Windows OCR failed: WinRT operation did not complete within "
            "60s; cancelled (0x800705B4)");
  EXPECT_EQ(text(Silence::Ended),
            "Media processing error: OCR task failed to join: the process that did it crashed");
}

TEST(SeparateOcr, BlankTextIsNone) {
  EXPECT_TRUE(std::holds_alternative<ocr::Empty>(ocr_outcome("   \n")));
  EXPECT_EQ(std::get<ocr::Found>(ocr_outcome("  a ")).text, "  a ");
}

}  // namespace
}  // namespace docminer
