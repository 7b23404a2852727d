/*
 * Builds the comparable form in one pass over the characters. A separator is only remembered, and
 * becomes a space when a further letter or digit comes, so none stands at either end.
 */
#include "places/place_name.h"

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
    const char32_t character = next_character(text, next);
    if (is_combining_mark(character)) continue;
    if (!is_letter_or_digit(character)) {
      if (kDropped.contains(character)) continue;
      // "D.C." is one word, "St.Louis" two.
      if (character != '.' || word_is_st()) separated = true;
      continue;
    }
    if (separated && !name.empty()) {
      // Only now is it certain that another word follows; a last "st", as in "Main St", stays.
      if (word_is_st()) name.replace(word_start, std::string::npos, "saint");
      name += ' ';
      word_start = name.size();
    }
    separated = false;
    append_folded(name, character);
  }
  return name;
}

}  // namespace calculator
