// How many words a name may have, as its first word tells: texts are only joined and looked up as
// far as some name could still be meant.
#pragma once

#include <algorithm>
#include <cstdint>
#include <ranges>
#include <string_view>

#include "text/ascii.h"
#include "text/string_map.h"

namespace calculator {

class NameLengths {
 public:
  NameLengths() = default;
  template <std::ranges::range Rows, class Row = std::ranges::range_value_t<Rows>>
  NameLengths(const Rows& rows, std::string_view Row::*name) {
    most_words_.reserve(std::ranges::size(rows));
    for (const Row& row : rows) add(row.*name);
  }

  /// The name's words are separated by single spaces.
  void add(std::string_view name) {
    std::uint32_t& most = most_words_[to_ascii_lower(name.substr(0, name.find(' ')))];
    most = std::max(most, static_cast<std::uint32_t>(std::ranges::count(name, ' ') + 1));
  }

  /// The most words of a name that begins with this word, which is in lower case; 0 when none does.
  std::uint32_t most_words(std::string_view first_word) const {
    const auto found = most_words_.find(first_word);
    return found == most_words_.end() ? 0 : found->second;
  }

 private:
  StringMap<std::uint32_t> most_words_;
};

}  // namespace calculator
