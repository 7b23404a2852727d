/*
 * Grows a name word by word from the given token, looks it up in the gazetteer after each word and
 * keeps the last hit.
 */
#include "lexer/place_at.h"

namespace calculator {

bool joins_name(const Tokens& tokens, std::size_t index) {
  if (index == 0 || index + 1 >= tokens.size()) return false;
  const Token& token = tokens[index];
  const Token& next = tokens[index + 1];
  if (next.as<token::Word>() == nullptr) return false;
  // A minus or prime must touch both neighbours, so "a - b" stays a subtraction; a comma may have
  // spaces around it.
  const bool is_glued = token.glued && next.glued;
  return token.is(Symbol::Comma) ||
         (is_glued && (token.is(Symbol::Minus) || token.is(Symbol::Prime)));
}

NamedPlace find_place_at(const Tokens& tokens, std::size_t first) {
  NamedPlace found;
  const auto* first_word = first < tokens.size() ? tokens[first].as<token::Word>() : nullptr;
  if (first_word == nullptr) return found;
  const std::uint32_t most_words = max_place_name_words(first_word->text);
  std::string name;
  std::uint32_t words = 0;
  for (std::size_t index = first; index < tokens.size() && words < most_words; ++index) {
    const auto* word = tokens[index].as<token::Word>();
    if (word == nullptr) {
      if (!joins_name(tokens, index)) break;
      continue;
    }
    if (++words > 1) name += ' ';
    name += word->text;
    if (const Place* place = find_place(name)) {
      // A longer hit replaces a shorter one. The count includes signs, so a hit on "Winston-Salem"
      // gives 3.
      found = {place, static_cast<std::uint32_t>(index + 1 - first)};
    }
  }
  return found;
}

}  // namespace calculator
