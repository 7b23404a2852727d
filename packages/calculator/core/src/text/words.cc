/*
 * Cuts text into words or runs of letters and compares words with lists. The results are views
 * into the caller's text, so that text must outlive them. The splitters step by whole UTF-8
 * characters, which keeps a cut from landing inside one.
 */
#include "text/words.h"

#include <algorithm>

#include <unicode/utf8.h>

#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

/// The byte after the last white space, or 0.
std::size_t last_word_start(std::string_view text) {
  auto start = static_cast<std::int32_t>(text.size());
  // `start` takes over `previous` only once the character before it has proved not to be white
  // space. For "a b" it goes from 3 to 2, then the space ends the loop and 2 is returned.
  for (std::int32_t previous = start; start > 0; start = previous) {
    UChar32 character = 0;
    U8_PREV_OR_FFFD(text.data(), 0, previous, character);
    if (is_white_space(static_cast<char32_t>(character))) break;
  }
  return static_cast<std::size_t>(start);
}

// Collects the stretches whose characters all satisfy `belongs`. With letters, "in 5km" gives [0,
// 2) and [4, 6); between the space and the 5 the run is empty and is dropped.
std::vector<std::string_view> split_runs(std::string_view text, bool (*belongs)(char32_t)) {
  std::vector<std::string_view> runs;
  std::size_t start = 0;
  const auto end_run = [&](std::size_t end) {
    if (end > start) runs.push_back(text.substr(start, end - start));
  };
  for (std::size_t next = 0; next < text.size();) {
    // `next_character` moves `next` past the character, so its first byte is kept here as the end
    // of the run before it.
    const std::size_t here = next;
    if (belongs(next_character(text, next))) continue;
    end_run(here);
    start = next;
  }
  // No separator follows a run that reaches the end of the text, so it is closed here.
  end_run(text.size());
  return runs;
}

}  // namespace

WordSplit split_first_word(std::string_view text) {
  text = trim_white_space(text);
  const std::string_view word = text.substr(0, find_white_space(text));
  // The size of the word is used, not the position found, because `substr` throws when it starts
  // beyond the end. A text of one word leaves an empty rest.
  return {word, trim_leading_white_space(text.substr(word.size()))};
}

WordSplit split_last_word(std::string_view text) {
  text = trim_white_space(text);
  const std::size_t start = last_word_start(text);
  return {text.substr(start), trim_white_space(text.substr(0, start))};
}

bool is_one_of(std::string_view word, std::initializer_list<std::string_view> texts) {
  return std::ranges::any_of(
      texts, [word](std::string_view text) { return equal_ignoring_case(word, text); });
}

// Compares bytes, so case matters, unlike in `is_one_of`. For "at" in "de at it", "de" fails,
// three bytes go, and "at" matches.
bool lists_word(std::string_view list, std::string_view word) {
  while (!list.empty()) {
    const std::size_t end = std::min(list.find(' '), list.size());
    if (list.substr(0, end) == word) return true;
    // The last word has no space after it, so the step is capped at what is left.
    list.remove_prefix(std::min(end + 1, list.size()));
  }
  return false;
}

std::vector<std::string_view> split_words(std::string_view text) {
  return split_runs(text, [](char32_t character) { return !is_white_space(character); });
}

std::string_view trim_question(std::string_view text) {
  text = trim_white_space(text);
  if (!text.ends_with('?')) return text;
  text.remove_suffix(1);
  return trim_white_space(text);
}

std::vector<std::string_view> split_letter_runs(std::string_view text) {
  return split_runs(text, is_letter);
}

}  // namespace calculator
