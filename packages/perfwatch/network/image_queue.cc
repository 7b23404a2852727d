#include "perfwatch/network/image_queue.h"

#include "archive/layout.h"

namespace perfwatch {
namespace {

constexpr std::size_t kLongestPath = 2048;
constexpr std::size_t kMostCharacters = 512;
constexpr std::size_t kRoom = 24'576;  // in an answer

/// What an image takes of an answer.
std::size_t size_of(const ProcessImage& image) {
  const std::size_t text = image.image.size() > archive::kInlineText ? image.image.size() : 0;
  return archive::round_up(text, 4) + archive::kSpace<ProcessImage>.size;
}

std::string_view first_characters(std::string_view text, std::size_t count) {
  std::size_t end = 0;
  for (; end < text.size(); ++end) {
    const bool begins_character = (text[end] & 0xC0) != 0x80;
    if (begins_character && count-- == 0) break;
  }
  return text.substr(0, end);
}

std::string shorten(std::string image) {
  if (image.size() <= kLongestPath) return image;
  // Without a backslash the whole text is the name.
  const std::string_view name = std::string_view(image).substr(image.rfind('\\') + 1);
  return std::string(first_characters(name, kMostCharacters));
}

}  // namespace

void ImageQueue::add(ProcessImage image) {
  image.image = shorten(std::move(image.image));
  images_.push_back(std::move(image));
}

std::vector<ProcessImage> ImageQueue::take() {
  std::vector<ProcessImage> taken;
  for (std::size_t room = kRoom; !images_.empty() && size_of(images_.front()) <= room;) {
    room -= size_of(images_.front());
    taken.push_back(std::move(images_.front()));
    images_.pop_front();
  }
  return taken;
}

}  // namespace perfwatch
