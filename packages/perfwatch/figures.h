#pragma once

#include <cstdint>

namespace perfwatch {

/// What was added to a total; nothing where it has become less.
constexpr std::uint64_t growth(std::uint64_t before, std::uint64_t now) {
  return now > before ? now - before : 0;
}

/// A sum that stops at the largest number.
constexpr std::uint64_t sum(std::uint64_t a, std::uint64_t b) {
  return a + b < a ? ~std::uint64_t{0} : a + b;
}

}  // namespace perfwatch
