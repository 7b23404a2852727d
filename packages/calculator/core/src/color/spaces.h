// Colour spaces, as the CSS Color Module Level 4 defines them.
//
// "sRGB" means gamma-encoded channels, "linear" the channels before that encoding. XYZ and OKLab
// have the white point D65, CIE Lab has D50. Hues are degrees, all shares 0 to 1.
#pragma once

#include <optional>
#include <string_view>

#include "color/color.h"

namespace calculator {

Channels srgb_to_linear(const Channels& srgb);
Channels srgb_to_oklab(const Channels& srgb);
Channels srgb_to_lab(const Channels& srgb);
/// How far apart two colours look; from 0.02 on, people notice.
double oklab_difference(const Channels& a, const Channels& b);
inline constexpr double kNoticeableDifference = 0.02;
/// The share of light that a colour gives off.
double relative_luminance(const Channels& srgb);

struct Hsl {
  double hue = 0;
  double saturation = 0;
  double lightness = 0;
};
Hsl srgb_to_hsl(const Channels& srgb);

Channels srgb_from_hsl(const Hsl& hsl);
Channels srgb_from_hsv(double hue, double saturation, double value);
Channels srgb_from_hwb(double hue, double whiteness, double blackness);

// Colours that sRGB lacks become the nearest one of the same lightness and hue that it has.

Channels srgb_from_oklab(const Channels& oklab);
Channels srgb_from_lab(const Channels& lab);
/// From a space that "color(display-p3 …)" can name; nothing for other names.
std::optional<Channels> srgb_from_named_space(std::string_view space, const Channels& channels);

}  // namespace calculator
