// Names in many languages, brought to a form in which they can be compared.
#pragma once

#include <string>
#include <string_view>

#include "text/unicode.h"

namespace calculator {

namespace beyond_ascii {
void append_folded(std::string& text, char32_t character);
}  // namespace beyond_ascii

/// Appends a character in lower case, without its accent: 'É' gives "e", 'ß' gives "ss".
inline void append_folded(std::string& text, char32_t character) {
  if (character >= 0x80) return beyond_ascii::append_folded(text, character);
  text += static_cast<char>(to_lower(character));
}

/// As above for a whole text; spaces and punctuation stay.
std::string fold_place_name(std::string_view text);

}  // namespace calculator
