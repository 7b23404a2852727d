#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

/// Looks at eight bytes at a time; the last eight may overlap those before.
inline bool is_ascii(std::string_view text) {
  constexpr std::uint64_t kHighBits = 0x8080808080808080;
  std::uint64_t bits = 0;
  const auto look_at = [&](std::size_t index) {
    std::uint64_t word = 0;
    std::memcpy(&word, text.data() + index, sizeof word);
    bits |= word;
  };
  if (text.size() < sizeof bits) {
    for (const char c : text) bits |= static_cast<unsigned char>(c);
  } else {
    for (std::size_t index = 0; index + sizeof bits < text.size(); index += sizeof bits) {
      look_at(index);
    }
    look_at(text.size() - sizeof bits);
  }
  return (bits & kHighBits) == 0;
}
