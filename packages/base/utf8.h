/*
 * Encodes single code points and checks whole texts, the latter by hand. is_utf8 is done early
 * with pure ASCII; otherwise it goes from one lead byte to the next and stops at the first
 * sequence whose lead, second byte or trail bytes are out of range.
 */
#pragma once

#include <string>
#include <string_view>

#include <unicode/utf8.h>

#include "base/is_ascii.h"

/// Also half a surrogate pair, which is no UTF-8 then.
inline void append_character(std::string& text, char32_t character) {
  char bytes[U8_MAX_LENGTH];
  std::size_t length = 0;
  U8_APPEND_UNSAFE(bytes, length, character);
  text.append(bytes, length);
}

/// Whether a text is UTF-8: no surrogates, no longer forms than needed, nothing above U+10FFFF.
inline bool is_utf8(std::string_view text) {
  if (is_ascii(text)) return true;
  for (std::size_t at = 0; at < text.size();) {
    // Behind the end this gives 0, which is no trail byte, so a character torn at the end fails in
    // follows.
    const auto byte = [&](std::size_t index) {
      return index < text.size() ? static_cast<unsigned char>(text[index]) : 0u;
    };
    const unsigned first = byte(at);
    const unsigned second = byte(at + 1);
    const auto follows = [&](std::size_t count) {
      for (std::size_t i = 1; i <= count; ++i) {
        if ((byte(at + i) & 0xC0) != 0x80) return false;
      }
      return true;
    };
    if (first < 0x80) {
      at += 1;
    } else if (first >= 0xC2 && first < 0xE0 && follows(1)) {
      at += 2;
    } else if ((first & 0xF0) == 0xE0 && follows(2) && (first != 0xE0 || second >= 0xA0) &&
               (first != 0xED || second < 0xA0)) {
      at += 3;
    } else if (first >= 0xF0 && first < 0xF5 && follows(3) && (first != 0xF0 || second >= 0x90) &&
               (first != 0xF4 || second < 0x90)) {
      at += 4;
    } else {
      return false;
    }
  }
  return true;
}
