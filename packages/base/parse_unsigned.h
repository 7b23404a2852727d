#pragma once

#include <charconv>
#include <concepts>
#include <optional>
#include <string_view>

/// A decimal number that is the whole text and fits the type. A plus sign may stand before it.
template <std::unsigned_integral T>
std::optional<T> parse_unsigned(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  T value;
  const char* const end = text.data() + text.size();
  const auto [last, error] = std::from_chars(text.data(), end, value);
  if (error != std::errc() || last != end) return std::nullopt;
  return value;
}
