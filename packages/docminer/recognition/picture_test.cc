#include "recognition/picture.h"

#include <gtest/gtest.h>

namespace docminer {
namespace {

TEST(Picture, OnlySomeSizesAreWorthOcr) {
  constexpr std::pair<PictureSize, Eligibility> kRows[] = {
      {{15, 10'000}, Eligibility::TooSmall},     {{64, 16}, Eligibility::Eligible},
      {{63, 63}, Eligibility::TooSmall},         {{64, 15}, Eligibility::TooSmall},
      {{10'000, 10'000}, Eligibility::Eligible}, {{10'000, 10'001}, Eligibility::TooLarge},
      {{0, 500}, Eligibility::Undecodable},      {{100'000'000, 1}, Eligibility::TooSmall},
      {{100'000'001, 1}, Eligibility::TooLarge}, {{1LL << 32, 1LL << 32}, Eligibility::TooLarge},
  };
  for (const auto& [size, expected] : kRows) {
    EXPECT_EQ(eligibility(size), expected) << size.width << " x " << size.height;
  }
}

TEST(Picture, KeepsItsShapeWhenScaledDown) {
  EXPECT_EQ(scaled_down({12'000, 3000}, 10'000), (PictureSize{10'000, 2500}));
  EXPECT_EQ(scaled_down({10'000, 10'000}, 10'000), std::nullopt);
  EXPECT_EQ(scaled_down({30'000, 2}, 10'000), (PictureSize{10'000, 1}));
  EXPECT_EQ(scaled_down({30'000, 2}, 0), std::nullopt);
}

}  // namespace
}  // namespace docminer
