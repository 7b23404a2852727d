#include "docminer/recognition/exr.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <vector>

#include <OpenEXR/ImfCRgbaFile.h>

#include "base/owned.h"

namespace docminer {
namespace {

using File = Owned<ImfInputFile, ImfCloseInputFile>;

/// The columns and rows that the file holds, the last ones too.
struct Window {
  explicit Window(const File& file) {
    ImfHeaderDataWindow(ImfInputHeader(file.get()), &left, &top, &right, &bottom);
  }
  PictureSize size() const {
    return {std::int64_t{right} - left + 1, std::int64_t{bottom} - top + 1};
  }

  int left, top, right, bottom;
};

/// As a screen shows it on white.
std::uint8_t grey(const ImfRgba& pixel) {
  constexpr float kGamma = 2.2F;
  const float light = 0.2126F * ImfHalfToFloat(pixel.r) + 0.7152F * ImfHalfToFloat(pixel.g) +
                      0.0722F * ImfHalfToFloat(pixel.b) + 1 - ImfHalfToFloat(pixel.a);
  // There may be more light than white has, and what is no number.
  return static_cast<std::uint8_t>(
      std::lround(255 * std::pow(std::fmin(std::fmax(light, 0.0F), 1.0F), 1 / kGamma)));
}

}  // namespace

std::optional<PictureSize> read_exr_size(const std::filesystem::path& path) {
  const File file(ImfOpenInputFile(path.c_str()));
  if (!file) return std::nullopt;
  return Window(file).size();
}

Picture read_exr(const std::filesystem::path& path) {
  const File file(ImfOpenInputFile(path.c_str()));
  if (!file) return nullptr;
  const Window window(file);
  const PictureSize size = window.size();
  std::vector<ImfRgba> row(size.width);
  ImfInputSetFrameBuffer(file.get(), row.data() - window.left, 1, 0);  // each row into the same
  std::vector<std::uint8_t> pixels;
  pixels.reserve(size.width * size.height);
  for (int y = window.top; y <= window.bottom; ++y) {
    if (!ImfInputReadPixels(file.get(), y, y)) return nullptr;
    std::ranges::transform(row, std::back_inserter(pixels), grey);
  }
  return make_picture(size, pixels.data());
}

}  // namespace docminer
