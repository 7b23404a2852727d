// Look-up in constant tables that are kept in byte order of their keys.
#pragma once

#include <algorithm>
#include <ranges>
#include <string_view>

namespace calculator {

/// The row whose `column` is the key; null when there is none.
template <std::ranges::contiguous_range Rows, class Row = std::ranges::range_value_t<Rows>>
constexpr const Row* find_row(const Rows& rows, std::string_view Row::*column,
                              std::string_view key) {
  const auto row = std::ranges::lower_bound(rows, key, {}, column);
  return row != std::ranges::end(rows) && (*row).*column == key ? &*row : nullptr;
}

}  // namespace calculator
