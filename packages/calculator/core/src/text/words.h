// Words, which white space separates, as parts of the text in which they stand.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <ranges>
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

/// Whatever the case of A to Z.
bool is_one_of(std::string_view word, std::initializer_list<std::string_view> texts);

/// Whether a list such as "de at it" has the word.
bool lists_word(std::string_view list, std::string_view word);

std::vector<std::string_view> split_words(std::string_view text);
/// What is asked, without white space around it and the question mark that may end it.
std::string_view trim_question(std::string_view text);
/// The runs of letters: "in" and "km" of "in 5km".
std::vector<std::string_view> split_letter_runs(std::string_view text);

/// The most words that a row of a table has in this column.
template <std::ranges::range Rows, class Row = std::ranges::range_value_t<Rows>>
constexpr int most_words(const Rows& rows, std::string_view Row::*column) {
  std::ptrdiff_t most = 0;
  for (const Row& row : rows) most = std::max(most, std::ranges::count(row.*column, ' ') + 1);
  return static_cast<int>(most);
}

}  // namespace calculator
