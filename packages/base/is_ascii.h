#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

/// Looks at eight bytes at a time.
inline bool is_ascii(std::string_view text) {
  constexpr std::uint64_t kHighBits = 0x8080808080808080;
  std::uint64_t bits = 0;
  std::size_t index = 0;
  for (std::uint64_t word = 0; index + sizeof word <= text.size(); index += sizeof word) {
    std::memcpy(&word, text.data() + index, sizeof word);
    bits |= word;
  }
  for (; index < text.size(); ++index) bits |= static_cast<unsigned char>(text[index]);
  return (bits & kHighBits) == 0;
}
