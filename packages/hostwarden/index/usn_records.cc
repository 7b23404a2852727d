#include "hostwarden/index/usn_records.h"

#include <algorithm>
#include <limits>

namespace hostwarden {
namespace {

using platform::read_at;

/// Four plain characters at a time; the rest of most names is short.
std::size_t copy_ascii(std::string_view utf16, char* text) {
  std::size_t count = 0;
  for (; (count + 4) * 2 <= utf16.size(); count += 4) {
    auto units = read_at<std::uint64_t>(utf16, count * 2);
    if (units & 0xFF80'FF80'FF80'FF80) break;
    units |= units >> 8;
    const std::uint32_t bytes = (units & 0xFFFF) | (units >> 16 & 0xFFFF'0000);
    std::memcpy(text + count, &bytes, sizeof bytes);
  }
  return count;
}

char* write_character(char32_t character, char* text) {
  const auto follow = [&](int shift) {
    return static_cast<char>(0x80 | (character >> shift & 0x3F));
  };
  if (character < 0x80) {
    *text++ = static_cast<char>(character);
  } else if (character < 0x800) {
    *text++ = static_cast<char>(0xC0 | character >> 6);
    *text++ = follow(0);
  } else if (character < 0x10000) {
    *text++ = static_cast<char>(0xE0 | character >> 12);
    *text++ = follow(6);
    *text++ = follow(0);
  } else {
    *text++ = static_cast<char>(0xF0 | character >> 18);
    *text++ = follow(12);
    *text++ = follow(6);
    *text++ = follow(0);
  }
  return text;
}

char* write_utf8(std::string_view utf16, char* text) {
  const std::size_t units = utf16.size() / 2;
  std::size_t at = copy_ascii(utf16, text);
  text += at;
  while (at < units) {
    const auto unit = [&](std::size_t index) {
      return index < units ? read_at<char16_t>(utf16, index * 2) : char16_t{0};
    };
    char32_t character = unit(at++);
    if (character >= 0xD800 && character < 0xE000) {
      const char32_t low = unit(at);
      const bool is_pair = character < 0xDC00 && low >= 0xDC00 && low < 0xE000;
      character = is_pair ? 0x10000 + ((character - 0xD800) << 10) + (low - 0xDC00) : 0xFFFD;
      at += is_pair;
    }
    text = write_character(character, text);
  }
  return text;
}

}  // namespace

std::uint16_t append_name(std::string& names, std::string_view utf16) {
  const std::size_t begin = names.size();
  // A unit becomes three bytes at most.
  names.resize_and_overwrite(begin + utf16.size() / 2 * 3, [&](char* text, std::size_t) {
    return write_utf8(utf16, text + begin) - text;
  });
  constexpr std::size_t kLongest = std::numeric_limits<std::uint16_t>::max();
  return static_cast<std::uint16_t>(std::min(names.size() - begin, kLongest));
}

bool put_file(VolumeStore& store, const FileRecord& file) {
  const std::size_t begin = store.names.size();
  if (begin > std::numeric_limits<std::uint32_t>::max()) return false;
  store.entries[file.record] = {.parent_ref = file.parent_ref,
                                .name_offset = static_cast<std::uint32_t>(begin),
                                .name_len = append_name(store.names, file.name),
                                .attributes = file.attributes};
  return true;
}

}  // namespace hostwarden
