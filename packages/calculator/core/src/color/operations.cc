/*
 * Derives new colours from old ones and rates the contrast of two. The colour changes work on
 * gamma-encoded sRGB channels or on HSL and hold the channels within 0 to 1, while contrast is
 * measured on linear light through `relative_luminance`. `contrast_ratio` supplies the number that
 * `wcag_contrast_rating` turns into text.
 */
#include "color/operations.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include <fmt/format.h>

#include "color/spaces.h"

namespace calculator {
namespace {

double clamp_to_one(double value) { return std::clamp(value, 0.0, 1.0); }

/// The colour with another value in each channel, held within 0 to 1.
template <class Function>
Color map_channels(const Color& color, Function function) {
  Channels rgb = color.rgb();
  for (double& channel : rgb) channel = clamp_to_one(function(channel));
  return color.with_rgb(rgb);
}

Color adjust_hsl(const Color& color, double Hsl::*part, double amount) {
  // The part is clamped first, so that HSL stays valid; the identity mapping then clamps what
  // rounding pushes out of the channels.
  Hsl hsl = srgb_to_hsl(color.rgb());
  hsl.*part = clamp_to_one(hsl.*part + amount);
  return map_channels(color.with_rgb(srgb_from_hsl(hsl)), [](double channel) { return channel; });
}

// The limits are tested from the strictest down, so the first one met is the best level.
std::string_view wcag_level(double ratio) {
  if (ratio >= 7) return "AAA";
  if (ratio >= 4.5) return "AA";
  if (ratio >= 3) return "AA Large";
  return "Fail";
}

}  // namespace

Color mix_colors(const Color& a, const Color& b, double weight) {
  // Channels are weighted by alpha, so an invisible colour lends no tint. Opaque red mixed half
  // and half with fully transparent blue has alpha 0.5 and a share of 1 for red: it stays pure
  // red.
  const double alpha = weight * a.alpha + (1 - weight) * b.alpha;
  // With both colours transparent there is no alpha to divide by, so the plain weights decide.
  const double a_share = alpha == 0 ? weight : weight * a.alpha / alpha;
  const double b_share = alpha == 0 ? 1 - weight : (1 - weight) * b.alpha / alpha;
  const auto mix = [&](double from_a, double from_b) {
    return clamp_to_one(a_share * from_a + b_share * from_b);
  };
  return {mix(a.red, b.red), mix(a.green, b.green), mix(a.blue, b.blue), alpha, a.format};
}

Color invert_color(const Color& color) {
  return map_channels(color, [](double channel) { return 1 - channel; });
}

Color grayscale_color(const Color& color) {
  const double lightness = srgb_to_hsl(color.rgb()).lightness;
  return map_channels(color, [&](double) { return lightness; });
}

Color complement_color(const Color& color) {
  // Mirroring each channel between the extremes keeps both of them, and so the lightness: (1, 0.5,
  // 0) becomes (0, 0.5, 1).
  const auto [darkest, brightest] = std::ranges::minmax(color.rgb());
  return map_channels(color, [&](double channel) { return brightest + darkest - channel; });
}

Color lighten_color(const Color& color, double amount) {
  return adjust_hsl(color, &Hsl::lightness, amount);
}

Color saturate_color(const Color& color, double amount) {
  return adjust_hsl(color, &Hsl::saturation, amount);
}

double contrast_ratio(const Color& foreground, const Color& background) {
  const auto lay_over = [&](double above, double below) {
    return foreground.alpha * above + (1 - foreground.alpha) * below;
  };
  const double front = relative_luminance({lay_over(foreground.red, background.red),
                                           lay_over(foreground.green, background.green),
                                           lay_over(foreground.blue, background.blue)});
  const double back = relative_luminance(background.rgb());
  // Taking the larger luminance on top makes the order of the colours irrelevant once they are
  // opaque. White and black give 1.05 / 0.05 = 21.
  return (std::max(front, back) + 0.05) / (std::min(front, back) + 0.05);
}

// The level comes from the unrounded ratio. 4.496 would round to 4.5 and look like AA, so it is
// cut to "4.49:1 AA Large".
std::string wcag_contrast_rating(double ratio) {
  ratio += 1e-9;  // for what the computation of an exact ratio loses
  double shown = std::round(100 * ratio) / 100;
  // Rounding must not show a ratio that would meet a better level.
  if (wcag_level(shown) != wcag_level(ratio)) shown = std::floor(100 * ratio) / 100;
  return fmt::format("{:g}:1 {}", shown, wcag_level(ratio));
}

}  // namespace calculator
