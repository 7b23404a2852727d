/*
 * Lists the byte at which each character of a text starts, and then the end: "é1" gives 0, 2, 3.
 */
#include "text/character_index.h"

#include "text/unicode.h"

namespace calculator {

CharacterIndex::CharacterIndex(std::string_view text) : text_(text) {
  // In ASCII, character and byte positions agree, so the list stays empty.
  if (is_ascii(text)) return;
  offsets_.reserve(text.size() + 1);
  for (std::size_t next = 0; next < text.size();) {
    offsets_.push_back(static_cast<std::uint32_t>(next));
    next_character(text, next);
  }
  offsets_.push_back(static_cast<std::uint32_t>(text.size()));
}

}  // namespace calculator
