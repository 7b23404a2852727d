/*
 * Finds where UTF-8 stops being valid, and repairs, cuts and counts it. ICU's macros take the
 * characters apart; valid_length passes over pieces of plain ASCII without them, and to_valid_utf8
 * rebuilds a text only when is_utf8 refuses it.
 */
#include "base/utf8.h"

#include <unicode/utf8.h>

#include "base/is_ascii.h"

namespace {

bool is_half_of_pair(std::string_view bytes) {
  return bytes.size() >= 3 && bytes[0] == '\xED' && (bytes[1] & 0xE0) == 0xA0 &&
         (bytes[2] & 0xC0) == 0x80;
}

}  // namespace

std::size_t valid_length(std::string_view bytes) {
  constexpr std::size_t kPiece = 4096;
  std::size_t at = 0;
  while (at < bytes.size()) {
    const std::string_view piece = bytes.substr(at, kPiece);
    if (is_ascii(piece)) {
      at += piece.size();
      continue;
    }
    for (const std::size_t end = at + piece.size(); at < end;) {
      const std::size_t start = at;
      UChar32 character;
      U8_NEXT(bytes.data(), at, bytes.size(), character);
      if (character < 0) return start;
    }
  }
  return bytes.size();
}

std::string to_valid_utf8(std::string bytes) {
  if (is_utf8(bytes)) return bytes;
  std::string text;
  for (std::size_t at = 0; at < bytes.size();) {
    const bool is_half = is_half_of_pair(std::string_view(bytes).substr(at));
    const std::size_t behind_half = at + 3;
    char32_t character;
    U8_NEXT_OR_FFFD(bytes.data(), at, bytes.size(), character);
    // The decoder alone would step one byte at a time and replace ED A0 BC three times; going on
    // behind it gives one U+FFFD.
    if (is_half) at = behind_half;
    append_character(text, character);
  }
  return text;
}

void cut_to(std::string& text, std::size_t most_bytes) {
  if (text.size() <= most_bytes) return;
  // text[end] is the first byte cut off. While it continues a character, the cut moves back: from
  // 3 to 1 in "a€b".
  std::size_t end = most_bytes;
  while (end > 0 && U8_IS_TRAIL(text[end])) --end;
  text.resize(end);
}

std::size_t count_characters(std::string_view text) {
  std::size_t count = 0;
  for (const char byte : text) count += !U8_IS_TRAIL(byte);
  return count;
}
