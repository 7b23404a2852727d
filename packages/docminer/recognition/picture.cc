/*
 * Decodes picture files into grey pictures of 8 bits a pixel, and judges by size alone whether one
 * is worth recognising. Callers take read_size and eligibility first, as these need no pixels, and
 * then read_picture, which checks only the size of later TIFF pages itself. Leptonica does the
 * decoding, and files that it can't read are tried as OpenEXR. Pictures come out on white and with
 * square pixels.
 */
#include "docminer/recognition/picture.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include <leptonica/allheaders.h>

#include "base/owned.h"
#include "docminer/recognition/exr.h"

namespace docminer {
namespace {

/// Of a TIFF file; the size that was checked is that of the first.
Pix* read_later_page(const char* path, int page) {
  // Both stay 0 if the header can't be read; that isn't TooLarge, so pixReadTiff is tried and
  // decides.
  int width = 0, height = 0;
  readHeaderTiff(path, page, &width, &height, nullptr, nullptr, nullptr, nullptr, nullptr);
  return eligibility({width, height}) == Eligibility::TooLarge ? nullptr : pixReadTiff(path, page);
}

/// As letters look on paper: many faxes have half as many rows to the inch as columns.
Picture with_square_pixels(Picture picture) {
  constexpr int kMostUneven = 4;  // else it means nothing
  const int across = pixGetXRes(picture.get()), down = pixGetYRes(picture.get());
  const auto [least, most] = std::minmax(across, down);
  // Zero stands for an unknown resolution. The quotient is rounded down, so ratios just below 4
  // still count.
  if (least <= 0 || least == most || most / least >= kMostUneven) return picture;
  const PictureSize size = size_of(picture);
  // The side with the finer resolution keeps its length and the other grows: 100 x 50 at 204 by 98
  // to the inch becomes 100 x 104, as 50 * 204 / 98 is 104.
  return scaled(picture, {size.width * most / across, size.height * most / down});
}

}  // namespace

void PictureDeleter::operator()(Pix* picture) const { pixDestroy(&picture); }

std::string_view name(Eligibility eligibility) {
  constexpr std::string_view kNames[] = {"Eligible", "Undecodable", "TooSmall", "TooLarge"};
  // The names stand in the order of the enum.
  return kNames[static_cast<int>(eligibility)];
}

Eligibility eligibility(PictureSize size) {
  constexpr std::int64_t kMostPixels = 100'000'000;
  // Also keeps the division below from dividing by zero.
  if (size.shorter() <= 0) return Eligibility::Undecodable;
  // Divided, as the product may be too large for any number.
  if (size.width > kMostPixels / size.height) return Eligibility::TooLarge;
  if (size.shorter() < 16 || size.longer() < 64) return Eligibility::TooSmall;
  return Eligibility::Eligible;
}

std::optional<PictureSize> scaled_down(PictureSize size, std::int64_t most) {
  const std::int64_t longer = size.longer();
  if (longer <= most) return std::nullopt;
  const auto side = [&](std::int64_t length) {
    // Multiplied first, to lose nothing but the last fraction: for 12,000 x 3000 and a limit of
    // 4000, 3000 becomes 1000. At least 1, as a very thin picture would lose its short side.
    return std::max<std::int64_t>(most * length / longer, 1);
  };
  return PictureSize{side(size.width), side(size.height)};
}

std::optional<PictureSize> read_size(const std::filesystem::path& path) {
  // Else Leptonica writes about bad files on standard error.
  setMsgSeverity(L_SEVERITY_NONE);
  int width = 0, height = 0;
  if (pixReadHeader(path.c_str(), nullptr, &width, &height, nullptr, nullptr, nullptr) != 0) {
    return read_exr_size(path);
  }
  return PictureSize{width, height};
}

int count_pages(const std::filesystem::path& path) {
  const Owned<FILE, std::fclose> file(std::fopen(path.c_str(), "rb"));
  int count = 0;
  if (file && fileFormatIsTiff(file.get())) tiffGetCount(file.get(), &count);
  // A file that isn't TIFF, or can't be opened or counted, has one page.
  return std::max(count, 1);
}

Picture read_picture(const std::filesystem::path& path, int page) {
  setMsgSeverity(L_SEVERITY_NONE);
  const Picture decoded(page == 0 ? pixRead(path.c_str()) : read_later_page(path.c_str(), page));
  // A later page that was refused comes here too; it gets nothing, as a TIFF file isn't OpenEXR.
  if (!decoded) return read_exr(path);
  // What is transparent is meant to be seen on white.
  const Picture opaque(pixRemoveAlpha(decoded.get()));
  return with_square_pixels(Picture(pixConvertTo8(opaque.get(), false)));
}

Picture make_picture(PictureSize size, const std::uint8_t* pixels) {
  Picture picture(pixCreateNoInit(static_cast<int>(size.width), static_cast<int>(size.height), 8));
  if (!picture) return nullptr;
  // Rows are padded to whole words of 32 bits: 5 pixels take 8 bytes. Hence they are copied one by
  // one.
  const std::size_t row_size =
      sizeof(l_uint32) * static_cast<std::size_t>(pixGetWpl(picture.get()));
  auto* const rows = reinterpret_cast<std::uint8_t*>(pixGetData(picture.get()));
  for (std::int64_t row = 0; row < size.height; ++row) {
    std::memcpy(rows + row * row_size, pixels + row * size.width, size.width);
  }
  // It keeps its pixels in words whose first byte is the highest.
  pixEndianByteSwap(picture.get());
  return picture;
}

PictureSize size_of(const Picture& picture) {
  return {pixGetWidth(picture.get()), pixGetHeight(picture.get())};
}

Picture scaled(const Picture& picture, PictureSize size) {
  return Picture(
      pixScaleToSize(picture.get(), static_cast<int>(size.width), static_cast<int>(size.height)));
}

}  // namespace docminer
