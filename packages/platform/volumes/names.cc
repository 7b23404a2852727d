#include "platform/volumes/names.h"

#include <array>

#include "base/utf8.h"

namespace platform {
namespace {

constexpr char16_t kBytes = 0xF000;

/// Bytes that are the same in both names.
constexpr std::array<bool, 256> kPlain = [] {
  std::array<bool, 256> plain{};
  for (int byte = 0x20; byte < 0x7F; ++byte) plain[byte] = true;
  for (const unsigned char byte : std::string_view("\\:*?\"<>|")) plain[byte] = false;
  return plain;
}();

/// How many bytes the character at the beginning should have.
std::size_t character_length(unsigned char first) {
  return first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
}

char32_t decode(std::string_view character) {
  char32_t value = static_cast<unsigned char>(character[0]) & (0xFF >> (character.size() + 1));
  for (const char byte : character.substr(1)) value = value << 6 | (byte & 0x3F);
  return value;
}

}  // namespace

std::u16string system_name(std::string_view machine_name) {
  std::u16string name;
  name.reserve(machine_name.size());
  for (std::size_t at = 0; at < machine_name.size();) {
    const auto first = static_cast<unsigned char>(machine_name[at]);
    if (kPlain[first]) {
      name += first;
      ++at;
      continue;
    }
    const std::string_view character = machine_name.substr(at, character_length(first));
    const char32_t value = first >= 0x80 && is_utf8(character) ? decode(character) : 0;
    if (value == 0 || (value >= kBytes && value <= kBytes + 0xFF)) {
      name += static_cast<char16_t>(kBytes + first);
      ++at;
      continue;
    }
    if (value < 0x10000) {
      name += static_cast<char16_t>(value);
    } else {
      name += static_cast<char16_t>(0xD7C0 + (value >> 10));
      name += static_cast<char16_t>(0xDC00 + (value & 0x3FF));
    }
    at += character.size();
  }
  return name;
}

std::string machine_name(std::string_view system_name) {
  std::string name;
  while (!system_name.empty()) {
    // U+F000 to U+F0FF are EF 80 80 to EF 83 BF.
    const std::string_view character = system_name.substr(0, 3);
    const bool is_byte = character.size() == 3 && character[0] == '\xEF' && is_utf8(character) &&
                         decode(character) - kBytes <= 0xFF;
    const auto byte = is_byte ? static_cast<unsigned char>(decode(character) - kBytes) : 0;
    if (byte != 0 && !kPlain[byte]) {
      name += static_cast<char>(byte);
      system_name.remove_prefix(3);
    } else {
      name += system_name.front();
      system_name.remove_prefix(1);
    }
  }
  return name;
}

}  // namespace platform
