#include "places/place_name.h"

#include <unicode/utf8.h>

#include "text/ascii.h"
#include "text/fold.h"
#include "text/unicode.h"

namespace calculator {

std::string normalize_place_name(std::string_view text) {
  constexpr std::u32string_view kDropped = U"\"',`";
  std::string name;
  name.reserve(text.size());
  std::size_t word_start = 0;
  bool separated = false;
  const auto word_is_st = [&] { return std::string_view(name).substr(word_start) == "st"; };

  for (std::size_t next = 0; next < text.size();) {
    UChar32 code_point = 0;
    U8_NEXT_OR_FFFD(text.data(), next, text.size(), code_point);
    const auto character = static_cast<char32_t>(code_point);
    const bool plain = is_ascii_letter(character) || is_ascii_digit(character);
    if (!plain && (is_combining_mark(character) || kDropped.contains(character))) continue;
    if (!plain && !is_letter_or_digit(character)) {
      // "D.C." is one word, "St.Louis" two.
      if (character != '.' || word_is_st()) separated = true;
      continue;
    }
    if (separated && !name.empty()) {
      if (word_is_st()) name.replace(word_start, std::string::npos, "saint");
      name += ' ';
      word_start = name.size();
    }
    separated = false;
    if (plain) {
      name += ascii_lower(static_cast<char>(character));
    } else {
      append_folded(name, character);
    }
  }
  return name;
}

}  // namespace calculator
