/*
 * Cuts a sentence into highlight pieces around a place that the caller already knows. The phrase
 * is split at the place, the text on either side is walked word by word, and the place goes in
 * between as one piece, even if its name has several words. Pieces are appended from left to
 * right, so the order of the calls is the order of the text.
 */
#include "engine/phrase_highlight.h"

#include <string>

#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

// The parts are views into the phrase and live no longer than its text.
struct PlaceSplit {
  std::string_view before;
  std::string_view place;  // empty when the phrase doesn't hold it
  std::string_view after;
};
PlaceSplit split_at_place(std::string_view phrase, std::string_view place) {
  // The last occurrence counts, and it must match byte for byte. If there is none, the whole
  // phrase lands in the first part.
  const std::size_t start = phrase.rfind(place);
  if (start == std::string_view::npos) return {phrase, {}, {}};
  return {phrase.substr(0, start), phrase.substr(start, place.size()),
          phrase.substr(start + place.size())};
}

/// A word and a white space at a time.
template <class AddWord>
void add_words(HighlightList& tokens, std::string_view text, AddWord add_word) {
  std::string word;
  const auto end_word = [&] {
    // Two spaces in a row, or one at the start, must not produce an empty word.
    if (!word.empty()) add_word(word);
    word.clear();
  };
  for (const char32_t character : utf8_to_characters(text)) {
    if (!is_white_space(character)) {
      append_character(word, character);
      continue;
    }
    // The word goes in before the white space that ended it, or the pieces would swap places.
    end_word();
    tokens.add("whitespace", {}, characters_to_utf8({&character, 1}));
  }
  // The last word may have no white space after it to end it.
  end_word();
}

}  // namespace

void add_word_tokens(HighlightList& tokens, std::string_view text) {
  add_words(tokens, text, [&](std::string_view word) { tokens.add("wordComment", {}, word); });
}

HighlightList weather_phrase_tokens(std::string_view phrase, std::string_view place) {
  const PlaceSplit split = split_at_place(phrase, place);
  HighlightList tokens;
  const auto add_word = [&](std::string_view word) {
    tokens.add(is_one_of(word, {"for", "in", "at"}) ? "wordComment" : "weatherFunction", {}, word);
  };
  add_words(tokens, split.before, add_word);
  if (!split.place.empty()) tokens.add("timezone", {}, split.place);
  add_words(tokens, split.after, add_word);
  return tokens;
}

HighlightList time_at_place_tokens(std::string_view phrase, std::string_view place) {
  const PlaceSplit split = split_at_place(phrase, place);
  HighlightList tokens;
  // The first word is marked as the time word whatever it says. If the text starts with white
  // space it is empty, and the walk below picks up from there.
  const std::string_view time = split.before.substr(0, find_white_space(split.before));
  if (!time.empty()) tokens.add("dateWord", "dateWordTime", time);
  add_word_tokens(tokens, split.before.substr(time.size()));
  if (!split.place.empty()) tokens.add("dynamicPlace", {}, split.place);
  add_word_tokens(tokens, split.after);
  return tokens;
}

}  // namespace calculator
