#include "hostwarden/index/usn_records.h"

#include <algorithm>
#include <limits>

#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace hostwarden {
namespace {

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

/// Returns how many bytes the text has.
std::size_t write_utf8(std::string_view utf16, char* text) {
  const std::size_t units = utf16.size() / 2;
  std::size_t at = copy_ascii(utf16, text);
  std::size_t length = at;
  while (at < units) {
    const auto unit = [&](std::size_t index) {
      return index < units ? read_at<char16_t>(utf16, index * 2) : char16_t{0};
    };
    char32_t character = unit(at++);
    if (U16_IS_SURROGATE(character)) {
      const char16_t low = unit(at);
      const bool is_pair = U16_IS_SURROGATE_LEAD(character) && U16_IS_TRAIL(low);
      character = is_pair ? U16_GET_SUPPLEMENTARY(character, low) : 0xFFFD;
      at += is_pair;
    }
    U8_APPEND_UNSAFE(text, length, character);
  }
  return length;
}

}  // namespace

std::uint16_t append_name(std::string& names, std::string_view utf16) {
  const std::size_t begin = names.size();
  // A unit becomes three bytes at most.
  names.resize_and_overwrite(begin + utf16.size() / 2 * 3, [&](char* text, std::size_t) {
    return begin + write_utf8(utf16, text + begin);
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
