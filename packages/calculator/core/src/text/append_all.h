// Text put together from parts.
#pragma once

#include <string>
#include <string_view>

namespace calculator {

inline std::string_view text_part(std::string_view text) { return text; }
/// A literal's size is known to the compiler, which then copies it in a few instructions.
template <std::size_t size>
std::string_view text_part(const char (&literal)[size]) {
  return {literal, size - 1};
}

/// Makes room once for all the parts. Inline, as a call would cost more than the copying.
template <class... Parts>
[[gnu::always_inline]] inline void append_all(std::string& text, const Parts&... parts) {
  const std::size_t start = text.size();
  const std::size_t size = (start + ... + text_part(parts).size());
  text.resize_and_overwrite(size, [&](char* data, std::size_t) {
    char* end = data + start;
    const auto write = [&end](std::string_view part) {
      std::char_traits<char>::copy(end, part.data(), part.size());
      end += part.size();
    };
    (write(text_part(parts)), ...);
    return size;
  });
}

}  // namespace calculator
