// Hash maps keyed by text that can be asked with any kind of text.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

#include <absl/container/flat_hash_map.h>
#include <absl/hash/hash.h>
#include <absl/strings/string_view.h>

namespace calculator {

struct TextHash {
  using is_transparent = void;
  /// Short texts are hashed in a few steps, unlike with std::hash.
  std::size_t operator()(std::string_view text) const {
    return absl::HashOf(absl::string_view(text.data(), text.size()));
  }
};

/// Owns its keys.
template <class Value>
using StringMap = absl::flat_hash_map<std::string, Value, TextHash, std::equal_to<>>;
/// Its keys point into tables that live as long as the program.
template <class Value>
using TextMap = absl::flat_hash_map<std::string_view, Value, TextHash, std::equal_to<>>;

/// Finds the rows of a constant table by one of their texts. Of rows with the same text the first.
template <class Row>
class RowIndex {
 public:
  template <std::size_t count>
  RowIndex(const Row (&rows)[count], std::string_view Row::*column) {
    rows_.reserve(count);
    for (const Row& row : rows) rows_.emplace(row.*column, &row);
  }

  /// Null when there is none.
  const Row* find(std::string_view text) const {
    const auto row = rows_.find(text);
    return row != rows_.end() ? row->second : nullptr;
  }

 private:
  TextMap<const Row*> rows_;
};

}  // namespace calculator
