/*
 * Pins which pictures go to the recognition: a wrong size rules one out even with skip_undecodable
 * off, failed decoding only with it on.
 */
#include "extraction/image.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

TEST(Image, IsRecognisedUnlessThatIsHopeless) {
  EXPECT_TRUE(is_worth_ocr(Eligibility::Eligible, true));
  EXPECT_FALSE(is_worth_ocr(Eligibility::Undecodable, true));
  EXPECT_TRUE(is_worth_ocr(Eligibility::Undecodable, false));
  EXPECT_FALSE(is_worth_ocr(Eligibility::TooSmall, false));
  EXPECT_FALSE(is_worth_ocr(Eligibility::TooLarge, false));
}

}  // namespace
}  // namespace docminer
