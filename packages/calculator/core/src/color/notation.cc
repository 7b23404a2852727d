/*
 * Writes colours as text and maps lower-case names to formats. `format_color_as` handles HSV, HSB
 * and CMYK with writers of their own; other formats go through `kNotations`, which picks a
 * notation by opacity, and on to `format_color`. Outside the hex forms, numbers pass through
 * `fill` and `format_color_component`, so they share one rounding rule. Name lookups are exact
 * comparisons, so callers must lower the case first.
 */
#include "color/notation.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <utility>

#include <fmt/format.h>

#include "color/spaces.h"
#include "decimal/decimal.h"

namespace calculator {
namespace {

struct FunctionName {
  std::string_view name;
  ColorFormat format;
};

// "color" is listed because it is a function that can be read, though `color_format_from_name`
// refuses it as a form to write.
constexpr FunctionName kFunctions[] = {
    {"rgb", ColorFormat::Rgb},         {"rgba", ColorFormat::Rgba},
    {"hsl", ColorFormat::Hsl},         {"hsla", ColorFormat::Hsla},
    {"hwb", ColorFormat::Hwb},         {"lab", ColorFormat::Lab},
    {"lch", ColorFormat::Lch},         {"oklab", ColorFormat::Oklab},
    {"oklch", ColorFormat::Oklch},     {"hsv", ColorFormat::Hsv},
    {"hsb", ColorFormat::Hsb},         {"cmyk", ColorFormat::Cmyk},
    {"color", ColorFormat::Color},     {"nscolor", ColorFormat::NsColor},
    {"uicolor", ColorFormat::UiColor},
};

// Both columns are the same where one notation copes with any opacity. They differ where it would
// lose the alpha: a translucent Hex colour moves from six digits to eight.
struct NotationOfFormat {
  ColorFormat format;
  ColorNotation opaque;
  ColorNotation translucent;
};

// The first row also serves formats without one.
constexpr NotationOfFormat kNotations[] = {
    {ColorFormat::Hex, ColorNotation::Hex, ColorNotation::HexAlpha},
    {ColorFormat::Rgb, ColorNotation::RgbCss4, ColorNotation::Rgba},
    {ColorFormat::Rgba, ColorNotation::Rgba, ColorNotation::Rgba},
    {ColorFormat::Hsl, ColorNotation::Hsl, ColorNotation::Hsla},
    {ColorFormat::Hsla, ColorNotation::Hsla, ColorNotation::Hsla},
    {ColorFormat::Hwb, ColorNotation::Hwb, ColorNotation::Hwb},
    {ColorFormat::Lab, ColorNotation::Lab, ColorNotation::Lab},
    {ColorFormat::Lch, ColorNotation::Lch, ColorNotation::Lch},
    {ColorFormat::Oklab, ColorNotation::Oklab, ColorNotation::Oklab},
    {ColorFormat::Oklch, ColorNotation::Oklch, ColorNotation::Oklch},
    {ColorFormat::NsColor, ColorNotation::NsColor, ColorNotation::NsColor},
    {ColorFormat::UiColor, ColorNotation::UiColor, ColorNotation::UiColor},
};

// This pair of overloads lets `fill` take numbers and finished texts in one call.
std::string as_text(double value) { return format_color_component(value); }
std::string as_text(std::string text) { return text; }

/// The template with numbers as colours write them, and texts as they are.
template <class... Parts>
std::string fill(std::string_view text_template, Parts... parts) {
  // The template is a run-time value, so a mismatch between its placeholders and the parts throws
  // when called instead of failing to compile.
  return fmt::format(fmt::runtime(text_template), as_text(std::move(parts))...);
}

int as_byte(double channel) {
  // Clamping comes before the cast, so a channel slightly outside 0 to 1 still gives two hex
  // digits. 0.5 becomes 127.5, then 128, written "80".
  return static_cast<int>(std::clamp(std::round(channel * 255), 0.0, 255.0));
}

bool is_opaque(const Color& color) { return color.alpha >= 1; }
// Alpha 0.5 gives " / 50%" here and ", 0.5" in `comma_opacity`; an opaque colour gives nothing, so
// templates can end in a bare placeholder.
std::string slash_opacity(const Color& color) {
  return is_opaque(color) ? "" : fill(" / {}%", 100 * color.alpha);
}
std::string comma_opacity(const Color& color) {
  return is_opaque(color) ? "" : fill(", {}", color.alpha);
}

/// The a and b axes of a Lab space as hue and chroma. Colours with both below the limit are gray.
struct Polar {
  double chroma;
  double hue = 0;

  // Conversion leaves grays with tiny a and b, whose angle would be noise, so their hue stays 0.
  // Otherwise `atan2` gives -180 to 180 degrees, and the negative half is moved up: a = 0, b = -1
  // gives -90, then 270.
  Polar(double a, double b, double gray_limit) : chroma(std::hypot(a, b)) {
    if (std::abs(a) < gray_limit && std::abs(b) < gray_limit) return;
    hue = std::atan2(b, a) * 180 / std::numbers::pi;
    if (hue < 0) hue += 360;
  }
};

std::string format_hsv(std::string_view function, const Color& color) {
  const auto [darkest, brightest] = std::ranges::minmax(color.rgb());
  // Black would divide by zero, so it counts as unsaturated. (1, 0.5, 0.5) has saturation 50% and
  // value 100%.
  const double saturation = brightest == 0 ? 0 : 100 * (brightest - darkest) / brightest;
  // The hue is the same as in HSL. `function` becomes a `std::string` because `as_text` has no
  // overload for views.
  return fill("{}({}deg, {}%, {}%{})", std::string(function), srgb_to_hsl(color.rgb()).hue,
              saturation, 100 * brightest, comma_opacity(color));
}

std::string format_cmyk(const Color& color) {
  // The black share is what the brightest channel lacks, and the inks are relative to that
  // channel. (1, 0.5, 0) gives 0%, 50%, 100%, 0%. Black itself has no brightest channel to divide
  // by and gets no coloured ink, only 100% black.
  const double brightest = std::ranges::max(color.rgb());
  const auto ink = [&](double channel) {
    return brightest <= 0 ? 0 : 100 * (brightest - channel) / brightest;
  };
  return fill("cmyk({}%, {}%, {}%, {}%{})", ink(color.red), ink(color.green), ink(color.blue),
              100 * (1 - brightest), comma_opacity(color));
}

}  // namespace

std::string format_color(const Color& color, ColorNotation notation) {
  // The binding follows the order of the members of `Color`, so a change there must be repeated
  // here.
  const auto& [red, green, blue, alpha, format] = color;
  const auto [hue, saturation, lightness] = srgb_to_hsl(color.rgb());
  switch (notation) {
    case ColorNotation::Hex:
      return fmt::format("#{:02X}{:02X}{:02X}", as_byte(red), as_byte(green), as_byte(blue));
    case ColorNotation::HexAlpha:
      return fmt::format("{}{:02X}", format_color(color, ColorNotation::Hex), as_byte(alpha));
    case ColorNotation::Rgba:
      return fill("rgba({}, {}, {}, {})", 255 * red, 255 * green, 255 * blue, alpha);
    case ColorNotation::RgbaPercentage:
      return fill("rgba({}%, {}%, {}%, {})", 100 * red, 100 * green, 100 * blue, alpha);
    case ColorNotation::RgbCss4:
      // Opaque colours get commas, as in "rgb(255, 0, 0)", translucent ones spaces and a slash, as
      // in "rgb(255 0 0 / 50%)".
      return fill(is_opaque(color) ? "rgb({}, {}, {}{})" : "rgb({} {} {}{})", 255 * red,
                  255 * green, 255 * blue, slash_opacity(color));
    case ColorNotation::Hsl:
      // Alpha is dropped here; `format_color_as` therefore uses this form for opaque colours only.
      return fill("hsl({}deg, {}%, {}%)", hue, 100 * saturation, 100 * lightness);
    case ColorNotation::Hsla:
      return fill("hsl({}deg, {}%, {}%, {})", hue, 100 * saturation, 100 * lightness, alpha);
    case ColorNotation::HslCss4:
      return fill("hsl({}deg {}% {}%{})", hue, 100 * saturation, 100 * lightness,
                  slash_opacity(color));
    case ColorNotation::Hwb:
      // Whiteness is the smallest channel and blackness what the largest lacks, so no further
      // conversion is needed.
      return fill("hwb({}deg {}% {}%{})", hue, 100 * std::min({red, green, blue}),
                  100 * (1 - std::max({red, green, blue})), slash_opacity(color));
    case ColorNotation::Lab: {
      const auto [l, a, b] = srgb_to_lab(color.rgb());
      // Lab lightness already runs to 100, whereas OKLab lightness runs to 1 and is multiplied by
      // 100 below.
      return fill("lab({}% {} {}{})", l, a, b, slash_opacity(color));
    }
    case ColorNotation::Lch: {
      const auto [l, a, b] = srgb_to_lab(color.rgb());
      // The gray limit is a hundred times that of OKLCH, because the axes of Lab have a far larger
      // scale.
      const Polar polar(a, b, 0.02);
      return fill("lch({}% {} {}deg{})", l, polar.chroma, polar.hue, slash_opacity(color));
    }
    case ColorNotation::Oklab: {
      const auto [l, a, b] = srgb_to_oklab(color.rgb());
      return fill("oklab({}% {} {}{})", 100 * l, a, b, slash_opacity(color));
    }
    case ColorNotation::Oklch: {
      const auto [l, a, b] = srgb_to_oklab(color.rgb());
      const Polar polar(a, b, 0.0002);
      return fill("oklch({}% {} {}deg{})", 100 * l, polar.chroma, polar.hue, slash_opacity(color));
    }
    case ColorNotation::NsColor:
      return fill("NSColor(red: {}, green: {}, blue: {}, alpha: {})", red, green, blue, alpha);
    case ColorNotation::UiColor:
      return fill("UIColor(red: {}, green: {}, blue: {}, alpha: {})", red, green, blue, alpha);
  }
  // Each enumerator must return from the switch. One added without a case would end here, which is
  // undefined behaviour.
  std::unreachable();
}

std::string format_color_as(const Color& color, ColorFormat format) {
  // These three have no `ColorNotation`, so they must be caught before the lookup, which would
  // otherwise fall back to hex.
  if (format == ColorFormat::Hsv) return format_hsv("hsv", color);
  if (format == ColorFormat::Hsb) return format_hsv("hsb", color);
  if (format == ColorFormat::Cmyk) return format_cmyk(color);
  const auto* notation = std::ranges::find(kNotations, format, &NotationOfFormat::format);
  if (notation == std::end(kNotations)) notation = kNotations;
  return format_color(color, is_opaque(color) ? notation->opaque : notation->translucent);
}

// Rounds the shortest decimal digits, not the binary value, so halves go up as a reader expects:
// 127.5 gives "128". Infinities, NaN and what is left of a computed zero become "0".
std::string format_color_component(double value) {
  if (!std::isfinite(value) || std::abs(value) < 1e-12) return "0";
  // The longest shortest form of a double has 24 characters, so the zeros behind it always end the
  // text for `text` and `atoi`.
  char shortest[32] = {};  // "1.2345e+02"
  std::to_chars(std::begin(shortest), std::end(shortest), std::abs(value),
                std::chars_format::scientific);
  const std::string_view text = shortest;
  const std::size_t mantissa_end = text.find('e');
  int exponent = std::atoi(shortest + mantissa_end + 1);

  std::string digits(text.substr(0, mantissa_end));
  std::erase(digits, '.');
  // A short mantissa such as "1" needs padding, so that three digits and the one that decides the
  // rounding exist.
  digits.append("000");
  int rounded = std::stoi(digits.substr(0, 3)) + (digits[3] >= '5');
  // A carry adds a digit: 0.9996 rounds 999 up to 1000, which becomes 100 with exponent 0, written
  // "1".
  if (rounded == 1000) {
    rounded = 100;
    ++exponent;
  }
  const std::string sign = value < 0 ? "-" : "";
  // From 100 on the three digits are whole, and zeros fill the rest: 12345 gives 123 and two
  // zeros, "12300". Below that they need decimal places: 1.5 is 150 with two of them, normalized
  // to "1.5".
  if (exponent >= 2) return sign + std::to_string(rounded) + std::string(exponent - 2, '0');
  return sign + Decimal::from_parts(rounded, 2 - exponent, false).normalized().to_string();
}

std::optional<ColorFormat> color_function_from_name(std::string_view name) {
  const auto* function = std::ranges::find(kFunctions, name, &FunctionName::name);
  return function != std::end(kFunctions) ? std::optional(function->format) : std::nullopt;
}

// "hex" names no function, so it is added here. "color" alone does not say which space to write,
// so it names no format.
std::optional<ColorFormat> color_format_from_name(std::string_view name) {
  if (name == "hex") return ColorFormat::Hex;
  if (name == "color") return std::nullopt;
  return color_function_from_name(name);
}

}  // namespace calculator
