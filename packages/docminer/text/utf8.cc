#include "text/utf8.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "base/is_ascii.h"

namespace docminer {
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
  constexpr std::string_view kReplacement = "\uFFFD";
  std::size_t at = valid_length(bytes);
  if (at == bytes.size()) return bytes;
  std::string text;
  for (std::string_view rest = bytes; !rest.empty(); at = valid_length(rest)) {
    text += rest.substr(0, at);
    rest.remove_prefix(at);
    if (rest.empty()) break;
    std::size_t length = 0;
    [[maybe_unused]] UChar32 character;
    U8_NEXT(rest.data(), length, rest.size(), character);
    text += kReplacement;
    rest.remove_prefix(is_half_of_pair(rest) ? 3 : length);
  }
  return text;
}

void cut_to(std::string& text, std::size_t most_bytes) {
  if (text.size() <= most_bytes) return;
  std::size_t end = most_bytes;
  while (end > 0 && U8_IS_TRAIL(text[end])) --end;
  text.resize(end);
}

std::string_view trimmed(std::string_view text) {
  while (!text.empty()) {
    std::size_t length = 0;
    UChar32 character;
    U8_NEXT_UNSAFE(text.data(), length, character);
    if (!u_isUWhiteSpace(character)) break;
    text.remove_prefix(length);
  }
  while (!text.empty()) {
    std::size_t length = text.size();
    UChar32 character;
    U8_PREV_UNSAFE(text.data(), length, character);
    if (!u_isUWhiteSpace(character)) break;
    text = text.substr(0, length);
  }
  return text;
}

std::size_t count_characters(std::string_view text) {
  std::size_t count = 0;
  for (const char byte : text) count += !U8_IS_TRAIL(byte);
  return count;
}

}  // namespace docminer
