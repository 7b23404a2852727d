/*
 * Converts names in both directions with one table of the bytes that stand for themselves, so that
 * what one direction escapes, the other restores. Broken UTF-8 is escaped byte by byte too.
 */
#include "platform/volumes/names.h"

#include <array>

#include <unicode/utf8.h>

#include "base/utf16.h"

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
    std::size_t next = at;
    UChar32 character;
    U8_NEXT(machine_name.data(), next, machine_name.size(), character);
    // Broken UTF-8 comes out negative. Characters of the escape range are escaped themselves, or
    // the way back would take them for bytes: U+F03A, in UTF-8 EF 80 BA, becomes U+F0EF, U+F080,
    // U+F0BA.
    if (character < 0x80 || (character >= kBytes && character <= kBytes + 0xFF)) {
      name += static_cast<char16_t>(kBytes + first);
      ++at;
    } else {
      append_character(name, character);
      at = next;
    }
  }
  return name;
}

std::string machine_name(std::string_view system_name) {
  std::string name;
  while (!system_name.empty()) {
    std::size_t length = 0;
    UChar32 character;
    U8_NEXT(system_name.data(), length, system_name.size(), character);
    const UChar32 byte = character - kBytes;
    // U+F03A gives back a colon, but U+F041 stays, since `A` is never escaped.
    if (byte > 0 && byte <= 0xFF && !kPlain[byte]) {
      name += static_cast<char>(byte);
    } else {
      name += system_name.substr(0, length);
    }
    system_name.remove_prefix(length);
  }
  return name;
}

}  // namespace platform
