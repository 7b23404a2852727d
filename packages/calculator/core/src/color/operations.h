// What can be done to colours: new ones from old ones, and how well two can be told apart.
#pragma once

#include <string>

#include "color/color.h"

namespace calculator {

// The result keeps the notation of the first colour, and all but `mix_colors` its opacity.

/// `weight` is the share of `a`, 0 to 1. Translucent colours count for less.
Color mix_colors(const Color& a, const Color& b, double weight);
Color invert_color(const Color& color);
Color grayscale_color(const Color& color);
Color complement_color(const Color& color);
/// Adds to the lightness, or takes away; 1 is the whole range.
Color lighten_color(const Color& color, double amount);
Color saturate_color(const Color& color, double amount);

/// 1 to 21; a translucent foreground is laid over the background first.
double contrast_ratio(const Color& foreground, const Color& background);
/// "4.5:1 AA": the ratio and the level of the web accessibility guidelines that it meets.
std::string wcag_contrast_rating(double ratio);

}  // namespace calculator
