// Words, which white space separates, as parts of the text in which they stand.
#pragma once

#include <string_view>
#include <vector>

namespace calculator {

/// A word at one end of a text and all else, without white space around either.
struct WordSplit {
  std::string_view word;
  std::string_view rest;
};
WordSplit split_first_word(std::string_view text);
WordSplit split_last_word(std::string_view text);

std::vector<std::string_view> split_words(std::string_view text);
/// The runs of letters: "in" and "km" of "in 5km".
std::vector<std::string_view> split_letter_runs(std::string_view text);

}  // namespace calculator
