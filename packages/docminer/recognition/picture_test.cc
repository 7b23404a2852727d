/*
 * Checks the limits of size, the scaling, and the reading of files that are written here into a
 * temporary machine's folder. The files are unusual on purpose: OpenEXR with an origin off zero
 * and light beyond white, TIFF pages around the limit of size, and faxes with uneven resolutions.
 * They go through read_picture, so its choice of decoder is tested along with the pixels.
 */
#include "docminer/recognition/picture.h"

#include <OpenEXR/ImfCRgbaFile.h>
#include <gtest/gtest.h>
#include <leptonica/allheaders.h>

#include <cmath>

#include "tests/machine.h"

namespace docminer {
namespace {

TEST(Picture, OnlySomeSizesAreWorthOcr) {
  // 10,000 x 10,000 is just the most pixels allowed. The product of the last row, 2^64, doesn't
  // fit into 64 bits, so it passes only if the check doesn't multiply.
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
  // 2 * 10,000 / 30,000 rounds down to 0 and is raised to 1.
  EXPECT_EQ(scaled_down({30'000, 2}, 10'000), (PictureSize{10'000, 1}));
}

TEST(Picture, MayHoldMoreLightThanAScreen) {
  struct Row {
    float light, opacity;
    l_uint32 grey;
  };
  // Half the light gives 255 * 0.5^(1/2.2), about 186. Light 1000 is held at white, black without
  // opacity lets the white behind it through, and NAN counts as black.
  constexpr Row kRows[] = {{0, 1, 0}, {0.5, 1, 186}, {1000, 1, 255}, {0, 0, 255}, {NAN, 1, 0}};
  std::vector<ImfRgba> pixels;
  for (const auto& [light, opacity, grey] : kRows) {
    ImfRgba& pixel = pixels.emplace_back();
    for (ImfHalf* const part : {&pixel.r, &pixel.g, &pixel.b}) ImfFloatToHalf(light, part);
    ImfFloatToHalf(opacity, &pixel.a);
  }
  const test::Machine machine;
  const std::filesystem::path path = machine.folder() / "a.exr";
  // Both ends belong to the window: columns -3 to 1 are five, rows 7 and 8 are two.
  constexpr int kLeft = -3, kTop = 7, kRight = 1, kBottom = 8;
  ImfHeader* const header = ImfNewHeader();
  ImfHeaderSetDataWindow(header, kLeft, kTop, kRight, kBottom);
  ImfOutputFile* const file = ImfOpenOutputFile(path.c_str(), header, IMF_WRITE_RGBA);
  // The pointer is to where column 0 would be, so column -3 falls on the first pixel. A row step
  // of 0 writes the same five pixels to both rows.
  ImfOutputSetFrameBuffer(file, pixels.data() - kLeft, 1, 0);
  ImfOutputWritePixels(file, 2);
  // Closed before it is read, as the file is complete only then.
  ImfCloseOutputFile(file);
  ImfDeleteHeader(header);

  EXPECT_EQ(read_size(path), (PictureSize{5, 2}));
  const Picture picture = read_picture(path);
  ASSERT_TRUE(picture);
  for (int x = 0; x < 5; ++x) {
    l_uint32 grey = 0;
    // From the second row, which comes out wrong if the padding of rows is ignored.
    pixGetPixel(picture.get(), x, 1, &grey);
    EXPECT_EQ(grey, kRows[x].grey) << x;
  }
}

TEST(Picture, EveryPageHasALimitOfSize) {
  const test::Machine machine;
  const std::filesystem::path path = machine.folder() / "pages.tif";
  const char* mode = "w";
  // Page 1 has 100,010,000 pixels, just too many; page 2 is at the limit and must be readable
  // despite the page before it.
  for (const int height : {500, 10'001, 10'000}) {
    pixWriteTiff(path.c_str(), Picture(pixCreate(10'000, height, 1)).get(), IFF_TIFF_G4, mode);
    // "w" starts the file anew; the later pages are added to it.
    mode = "a";
  }
  EXPECT_FALSE(read_picture(path, 1));
  EXPECT_TRUE(read_picture(path, 2));
}

TEST(Picture, FaxesAreAsHighAsOnPaper) {
  const test::Machine machine;
  const std::filesystem::path path = machine.folder() / "fax.tif";
  const Picture fax(pixCreate(100, 50, 1));
  // 98 rows to the inch stretch 50 to 104. Equal resolutions change nothing, and 204 to 1 is too
  // uneven to be believed.
  for (const auto& [rows, height] : {std::pair(98, 104), {204, 50}, {1, 50}}) {
    pixSetResolution(fax.get(), 204, rows);
    pixWriteTiff(path.c_str(), fax.get(), IFF_TIFF_G4, "w");
    EXPECT_EQ(size_of(read_picture(path)), (PictureSize{100, height}));
  }
}

}  // namespace
}  // namespace docminer
