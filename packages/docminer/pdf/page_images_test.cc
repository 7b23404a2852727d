/*
 * Checks the estimate of a page's images, the limits at which OCR is asked for, and the width in
 * pixels at which a page is drawn. Each test runs through a table whose rows sit on both sides of
 * a limit.
 */
#include "docminer/pdf/page_images.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "docminer/pdf/pdf_file.h"

namespace docminer {
namespace {

TEST(PageImages, AreCountedFromObjectsAndCommands) {
  struct Row {
    std::vector<std::string_view> commands;
    std::vector<std::pair<int, int>> images;
    std::uint64_t count;
    double ratio;
  };
  const Row kRows[] = {
      {{}, {{2550, 3300}}, 1, 17.361},         {{}, {{40, 4000}}, 1, 0},
      {{}, {{49, 50}, {50, 50}}, 2, 0.005},    {{"q /Fm0 Do Q q /Fm1 Do Q"}, {}, 2, 2},
      {{"q /Im0 Do Q"}, {{60, 60}}, 1, 0.007}, {{"BI /W 9 ID x EI", "BI /W 9 ID x EI"}, {}, 2, 2},
      {{"/Fm0 Do", "/Fm1 Do"}, {}, 1, 1},      {{"(BIBI EI) Tj"}, {}, 1, 1},
  };
  for (const Row& row : kRows) {
    SCOPED_TRACE(row.ratio);
    // The page has 484,704 square points: 2550 x 3300 pixels are 17.361 times that, and 50 x 50
    // are 0.005 of it.
    PageImages images(612 * 792);
    for (const auto& [width, height] : row.images) images.add_image(width, height);
    for (const std::string_view commands : row.commands) images.add_commands(commands);
    EXPECT_EQ(images.count(), row.count);
    EXPECT_NEAR(images.ratio(), row.ratio, 0.0005);
  }
}

TEST(PageImages, TellWhetherAPageNeedsOcr) {
  struct Row {
    std::optional<double> ratio;  // nothing: the page couldn't be looked at
    std::size_t characters;
    bool needs_ocr;
  };
  constexpr Row kRows[] = {
      {0, 15, true},    {0, 16, false},    {0.1, 15, true},          {0.49, 16, false},
      {0.5, 199, true}, {0.5, 200, false}, {std::nullopt, 15, true}, {std::nullopt, 16, false},
  };
  for (const auto& [ratio, characters, expected] : kRows) {
    SCOPED_TRACE(fmt::format("{} characters beside images of {}", characters, ratio.value_or(-1)));
    std::optional<PageImages> images;
    // The image has 10,000 pixels, so a ratio of 0.5 takes a page of 20,000. For 0 the area is 0,
    // which `ratio` answers without dividing.
    if (ratio) images.emplace(*ratio == 0 ? 0 : 10'000 / *ratio).add_image(100, 100);
    // The blanks around the letters, U+3000 and U+00A0 among them, mustn't count, or 15 characters
    // would pass for 16.
    const std::string text = " \n\u3000" + std::string(characters, 'a') + "\u00A0";
    EXPECT_EQ(needs_ocr(images, text), expected);
  }
  EXPECT_FALSE(needs_ocr(PageImages(100), ""));
}

TEST(PdfFile, PagesAreDrawnAt200DotsAnInchWithinLimits) {
  struct Row {
    double width, height;
    std::int64_t pixels;
  };
  // Widths follow from 150 pixels to 72 points, rounded up: 612 gives 1275, and 595.276 gives
  // 1240.2 and so 1241. Large pages are held to 10,000 pixels a side and about 25 million in all:
  // 6000 x 4000 would be 12,500 wide and gets 6123.
  constexpr Row kRows[] = {
      {612, 792, 1275},   {792, 612, 1650},   {595, 842, 1240},   {595.276, 841.89, 1241},
      {2400, 2400, 5000}, {4800, 4800, 5000}, {6000, 4000, 6123}, {10000, 100, 10000},
      {4800, 100, 10000}, {1, 1, 3},          {0.1, 0.1, 1},
  };
  for (const auto& [width, height, pixels] : kRows) {
    EXPECT_EQ(render_width(width, height), pixels) << width << " x " << height;
  }
}

}  // namespace
}  // namespace docminer
