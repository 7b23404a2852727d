// Text in which only the letters A to Z have a case: the words of the calculator's own language.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "base/ignoring_case.h"
#include "base/is_ascii.h"

namespace calculator {

// The two cases lie 32 apart: 'K' is 75 and 'k' 107. Other values come back unchanged.
constexpr char ascii_lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
constexpr char ascii_upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }
// The wide parameter takes decoded characters as well as single bytes. A negative `char` converts
// to a huge value and so falls outside the range.
constexpr bool is_ascii_digit(char32_t c) { return c >= '0' && c <= '9'; }
constexpr bool is_ascii_capital(char32_t c) { return c >= 'A' && c <= 'Z'; }
constexpr bool is_ascii_letter(char32_t c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

constexpr bool has_ascii_capital(std::string_view text) {
  return std::ranges::any_of(text, is_ascii_capital);
}

constexpr bool has_ascii_small_letter(std::string_view text) {
  return std::ranges::any_of(text, [](char c) { return c >= 'a' && c <= 'z'; });
}

// Going byte by byte is sound for UTF-8, as the bytes of longer characters lie outside A to Z.
// Length and offsets stay the same.
inline std::string to_ascii_lower(std::string_view text) {
  std::string result(text);
  for (char& c : result) c = ascii_lower(c);
  return result;
}

inline std::string to_ascii_upper(std::string_view text) {
  std::string result(text);
  for (char& c : result) c = ascii_upper(c);
  return result;
}

}  // namespace calculator
