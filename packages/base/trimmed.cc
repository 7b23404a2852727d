// Apart from the rest of UTF-8: programs that don't call it needn't load Unicode's tables.
#include "base/trimmed.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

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
