// How much of a page is pictures: what a scanner made has them and next to no text.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace docminer {

/// Counted without drawing the page, and so only roughly.
class PageImages {
 public:
  /// `page_area` in square points.
  explicit PageImages(double page_area) : page_area_(page_area) {}

  /// An image that the page may draw, in pixels.
  void add_image(std::int64_t width, std::int64_t height);
  /// A part of the page's drawing commands. Images that it holds itself, or draws by means that
  /// `add_image` wasn't told of, count as covering the page.
  void add_commands(std::string_view commands);

  std::uint64_t count() const { return count_; }
  /// Pixels are taken for points, which makes a scanned page many times full.
  double ratio() const { return page_area_ > 0 ? image_area_ / page_area_ : 0; }

 private:
  double page_area_;
  std::uint64_t count_ = 0;
  double image_area_ = 0;
};

/// Whether recognising the page may give more than its own text. Without `images` the page
/// couldn't be looked at.
bool needs_ocr(const std::optional<PageImages>& images, std::string_view text);

}  // namespace docminer
