#pragma once

#include <string_view>

namespace hostwarden {

/// `C:\work\a.txt`, which the index calls `\\.\C:\work\a.txt`.
constexpr std::string_view without_device_prefix(std::string_view path) {
  return path.starts_with(R"(\\.\)") ? path.substr(4) : path;
}

constexpr char to_capital(char letter) {
  return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 32) : letter;
}

}  // namespace hostwarden
