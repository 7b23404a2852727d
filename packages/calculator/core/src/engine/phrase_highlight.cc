#include "engine/phrase_highlight.h"

#include <string>

#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

void add(HighlightList& tokens, std::string_view type, std::string_view text) {
  if (!text.empty()) tokens.push_back({.type = type, .subtype = {}, .text = std::string(text)});
}

struct PlaceSplit {
  std::string_view before;
  std::string_view place;  // empty when the phrase doesn't hold it
  std::string_view after;
};
PlaceSplit split_at_place(std::string_view phrase, std::string_view place) {
  const std::size_t start = phrase.rfind(place);
  if (start == std::string_view::npos) return {phrase, {}, {}};
  return {phrase.substr(0, start), phrase.substr(start, place.size()),
          phrase.substr(start + place.size())};
}

}  // namespace

void add_word_tokens(HighlightList& tokens, std::string_view text) {
  std::string word;
  for (const char32_t character : utf8_to_characters(text)) {
    if (!is_white_space(character)) {
      append_utf8(word, character);
      continue;
    }
    add(tokens, "wordComment", word);
    add(tokens, "whitespace", characters_to_utf8({&character, 1}));
    word.clear();
  }
  add(tokens, "wordComment", word);
}

HighlightList weather_phrase_tokens(std::string_view phrase, std::string_view place) {
  const PlaceSplit split = split_at_place(phrase, place);
  HighlightList tokens;
  add_word_tokens(tokens, split.before);
  add(tokens, "timezone", split.place);
  add_word_tokens(tokens, split.after);
  for (HighlightToken& token : tokens) {
    const bool is_plain = token.type == "wordComment";
    if (is_plain && !is_one_of(token.text, {"for", "in", "at"})) token.type = "weatherFunction";
  }
  return tokens;
}

HighlightList time_at_place_tokens(std::string_view phrase, std::string_view place) {
  const PlaceSplit split = split_at_place(phrase, place);
  HighlightList tokens;
  add_word_tokens(tokens, split.before);
  if (!tokens.empty() && tokens[0].type == "wordComment") {
    tokens[0].type = "dateWord";
    tokens[0].subtype = "dateWordTime";
  }
  add(tokens, "dynamicPlace", split.place);
  add_word_tokens(tokens, split.after);
  return tokens;
}

}  // namespace calculator
