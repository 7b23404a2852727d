/*
 * Estimates how many images a page has and how much they cover, then weighs that against the
 * length of its text. Images must be added before commands, because " Do" is counted only while no
 * image is known.
 */
#include "docminer/pdf/page_images.h"

#include <algorithm>
#include <cstring>

#include "base/trimmed.h"
#include "base/utf8.h"

namespace docminer {
namespace {

std::uint64_t count_of(std::string_view word, std::string_view text) {
  std::uint64_t count = 0;
  while (const void* const found = memmem(text.data(), text.size(), word.data(), word.size())) {
    text.remove_prefix(static_cast<const char*>(found) - text.data() + word.size());
    ++count;
  }
  return count;
}

}  // namespace

void PageImages::add_image(std::int64_t width, std::int64_t height) {
  constexpr std::int64_t kSmallestSide = 50;
  ++count_;
  // A smaller image still counts, but adds no area: 40 x 4000 gives a count of 1 and a ratio of 0.
  if (width >= kSmallestSide && height >= kSmallestSide) {
    image_area_ += static_cast<double>(width) * static_cast<double>(height);
  }
}

void PageImages::add_commands(std::string_view commands) {
  // Letters in a string can look like these commands, so the rarer one decides: "(BIBI EI)" gives
  // min(2, 1) = 1.
  const std::uint64_t inline_images = std::min(count_of("BI", commands), count_of("EI", commands));
  count_ += inline_images;
  image_area_ += page_area_ * static_cast<double>(inline_images);
  if (count_ > 0) return;
  count_ = count_of(" Do", commands);
  image_area_ += page_area_ * static_cast<double>(count_);
}

bool needs_ocr(const std::optional<PageImages>& images, std::string_view text) {
  constexpr std::size_t kNextToNone = 16, kFew = 200;
  const std::size_t characters = count_characters(trimmed(text));
  if (!images) return characters < kNextToNone;
  if (images->count() == 0) return false;
  // With 15 characters any image is enough; with 199 the ratio must reach 0.5.
  return characters < kNextToNone || (images->ratio() >= 0.5 && characters < kFew);
}

}  // namespace docminer
