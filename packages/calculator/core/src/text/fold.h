// Names in many languages, brought to a form in which they can be compared.
#pragma once

#include <string>
#include <string_view>

namespace calculator {

/// Appends a character in lower case, without its accent: 'É' gives "e", 'ß' gives "ss".
void append_folded(std::string& text, char32_t character);

/// As above for a whole text; spaces and punctuation stay.
std::string fold_place_name(std::string_view text);

}  // namespace calculator
