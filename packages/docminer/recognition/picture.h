#pragma once

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string_view>

struct Pix;

namespace docminer {

struct PictureDeleter {
  void operator()(Pix* picture) const;
};
/// In shades of grey.
using Picture = std::unique_ptr<Pix, PictureDeleter>;

struct PictureSize {
  std::int64_t width;
  std::int64_t height;

  std::int64_t longer() const { return std::max(width, height); }
  std::int64_t shorter() const { return std::min(width, height); }
  bool operator==(const PictureSize&) const = default;
};

/// Whether a picture can hold text that is worth the work.
enum class Eligibility { Eligible, Undecodable, TooSmall, TooLarge };
std::string_view name(Eligibility eligibility);
Eligibility eligibility(PictureSize size);

/// The size to recognise a larger picture at; nothing where it fits.
std::optional<PictureSize> scaled_down(PictureSize size, std::int64_t most);

// The file may crash what reads it: only for a process of its own.

/// From the file's first bytes, where its format allows.
std::optional<PictureSize> read_size(const std::filesystem::path& path);
/// Only TIFF files have several.
int count_pages(const std::filesystem::path& path);
/// Nothing where the page can't be decoded.
Picture read_picture(const std::filesystem::path& path, int page = 0);

/// One byte for each pixel, row by row.
Picture make_picture(PictureSize size, const std::uint8_t* pixels);
PictureSize size_of(const Picture& picture);
/// At another size.
Picture scaled(const Picture& picture, PictureSize size);

}  // namespace docminer
