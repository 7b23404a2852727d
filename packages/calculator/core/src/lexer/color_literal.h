// Colours as a line writes them: "#3a7bd5", "rgb(58 123 213 / 50%)", "UIColor(red: 1, …)".
#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

#include "color/color.h"

namespace calculator {

struct ColorLiteral {
  Color color;  // inside sRGB
  std::size_t length = 0;
};
/// The colour that the characters from `start` on begin with.
std::optional<ColorLiteral> scan_color_literal(std::u32string_view characters, std::size_t start);

}  // namespace calculator
