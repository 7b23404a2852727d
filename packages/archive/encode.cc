#include "archive/encode.h"

namespace archive {

void Writer::write_text(std::string_view text, std::size_t at) {
  if (text.size() <= kInlineText) {
    std::memset(&buffer_[at], 0xFF, kInlineText);
    text.copy(&buffer_[at], text.size());
    return;
  }
  failed_ |= text.size() > kLongestText;
  // No text in UTF-8 begins with a byte whose upper bits are 10.
  write_count((text.size() & 0x3F) | 0x80 | text.size() >> 6 << 8, at);
  write_distance(at, at + 4);
}

void Writer::write_count(std::size_t count, std::size_t at) {
  failed_ |= count > std::numeric_limits<std::uint32_t>::max();
  write_image(static_cast<std::uint32_t>(count), at);
}

void Writer::write_distance(std::size_t field, std::size_t at) {
  const auto distance = static_cast<std::int64_t>(parts_[next_part_++] - field);
  failed_ |= distance < std::numeric_limits<std::int32_t>::min();
  write_image(static_cast<std::int32_t>(distance), at);
}

std::size_t Writer::append(const void* bytes, std::size_t count, std::size_t alignment) {
  const std::size_t position = round_up(buffer_.size(), alignment);
  const std::size_t needed = position + count;
  // With room for the fields behind a large block, so that it is not copied once more.
  if (needed > buffer_.capacity()) buffer_.reserve(needed + needed / 8 + 128);
  buffer_.resize(position);
  buffer_.append(static_cast<const char*>(bytes), count);
  return position;
}

std::size_t Writer::grow(std::size_t count, std::size_t alignment) {
  const std::size_t position = append("", 0, alignment);
  buffer_.resize(position + count);
  return position;
}

}  // namespace archive
