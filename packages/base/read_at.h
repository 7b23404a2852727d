#pragma once

#include <cstddef>
#include <cstring>
#include <iterator>

/// The value at a place in some bytes, which must reach that far.
template <class T>
T read_at(const auto& bytes, std::size_t at) {
  static_assert(sizeof *std::data(bytes) == 1);
  T value;
  std::memcpy(&value, std::data(bytes) + at, sizeof value);
  return value;
}
