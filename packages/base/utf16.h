// Texts of the system, which are UTF-16, and ours.
#pragma once

#include <cstring>
#include <optional>
#include <string>
#include <string_view>

#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include "base/utf8.h"

inline void append_character(std::u16string& units, char32_t character) {
  if (character > 0xFFFF) units += U16_LEAD(character);
  units += static_cast<char16_t>(character > 0xFFFF ? U16_TRAIL(character) : character);
}

/// UTF-8 of the bytes of a little-endian UTF-16 text; none where half of a pair stands alone. An
/// odd last byte is left out.
inline std::optional<std::string> utf8_from_utf16(std::string_view bytes) {
  std::u16string units(bytes.size() / 2, u'\0');
  std::memcpy(units.data(), bytes.data(), units.size() * 2);
  std::string text;
  for (std::size_t at = 0; at < units.size();) {
    char32_t character;
    U16_NEXT(units, at, units.size(), character);
    if (U_IS_SURROGATE(character)) return std::nullopt;
    append_character(text, character);
  }
  return text;
}

/// The other way; what is no UTF-8 becomes U+FFFD.
inline std::string utf16_from_utf8(std::string_view text) {
  std::u16string units;
  for (std::size_t at = 0; at < text.size();) {
    char32_t character;
    U8_NEXT_OR_FFFD(text.data(), at, text.size(), character);
    append_character(units, character);
  }
  return {reinterpret_cast<const char*>(units.data()), units.size() * 2};
}
