// A colour as a value: sRGB with opacity, and the notation in which it was written.
#pragma once

#include <array>
#include <cstdint>

namespace calculator {

/// The notation a colour came in. Named colours have no keyword of their own.
enum class ColorFormat : std::uint8_t {
  Hex,
  Rgb,
  Rgba,
  Hsl,
  Hsla,
  Hwb,
  Lab,
  Lch,
  Oklab,
  Oklch,
  Hsv,
  Hsb,
  Cmyk,
  Color,
  NsColor,
  UiColor,
  Named,
};

/// Three coordinates in some colour space.
using Channels = std::array<double, 3>;

/// Gamma-encoded channels, nominally 0 to 1; alpha 0 is transparent.
struct Color {
  double red = 0;
  double green = 0;
  double blue = 0;
  double alpha = 1;
  ColorFormat format = ColorFormat::Hex;

  Channels rgb() const { return {red, green, blue}; }
  /// The same opacity and notation around other channels.
  Color with_rgb(const Channels& rgb) const { return {rgb[0], rgb[1], rgb[2], alpha, format}; }

  friend bool operator==(const Color&, const Color&) = default;
};

}  // namespace calculator
