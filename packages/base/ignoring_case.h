#pragma once

#include <algorithm>
#include <string_view>

/// Whether two texts differ at most in the case of the letters A to Z.
constexpr bool equal_ignoring_case(std::string_view a, std::string_view b) {
  constexpr auto lower = [](char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c | 32) : c;
  };
  return std::ranges::equal(a, b, {}, lower, lower);
}
