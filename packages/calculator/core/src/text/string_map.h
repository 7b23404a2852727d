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

/// The rows of a constant table by one of their texts.
template <class Row, std::size_t count>
TextMap<const Row*> index_rows(const Row (&rows)[count], std::string_view Row::*column) {
  TextMap<const Row*> index;
  index.reserve(count);
  for (const Row& row : rows) index.emplace(row.*column, &row);
  return index;
}

}  // namespace calculator
