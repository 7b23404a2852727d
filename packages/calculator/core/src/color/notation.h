// Colours as text.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "color/color.h"

namespace calculator {

/// The forms in which a colour is offered for copying.
enum class ColorNotation : std::uint8_t {
  Hex,
  HexAlpha,
  Rgba,
  RgbaPercentage,
  RgbCss4,
  Hsl,
  Hsla,
  HslCss4,
  Hwb,
  Lab,
  Lch,
  Oklab,
  Oklch,
  NsColor,
  UiColor,
};
std::string format_color(const Color& color, ColorNotation notation);

/// In the notation that `format` names; where it has no place for opacity, and the colour needs
/// one, in the nearest that has.
std::string format_color_as(const Color& color, ColorFormat format);

/// Three significant digits.
std::string format_color_component(double value);

/// "rgb" to "uicolor": the names of the functions that colours are written with, in lower case.
std::optional<ColorFormat> color_function_from_name(std::string_view name);
/// What "red in hex" may name.
std::optional<ColorFormat> color_format_from_name(std::string_view name);

}  // namespace calculator
