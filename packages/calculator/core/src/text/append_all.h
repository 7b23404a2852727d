// Text put together from parts.
#pragma once

#include <string>
#include <string_view>

namespace calculator {

/// Makes room once for all the parts. Inline, as a call would cost more than the copying.
template <class... Parts>
[[gnu::always_inline]] inline void append_all(std::string& text, const Parts&... parts) {
  const std::size_t start = text.size();
  const std::size_t size = (start + ... + std::string_view(parts).size());
  text.resize_and_overwrite(size, [&](char* data, std::size_t) {
    char* end = data + start;
    const auto write = [&end](std::string_view part) {
      std::char_traits<char>::copy(end, part.data(), part.size());
      end += part.size();
    };
    (write(std::string_view(parts)), ...);
    return size;
  });
}

}  // namespace calculator
