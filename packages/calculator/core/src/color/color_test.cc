/*
 * Checks colours from conversion to text: notations, number formatting, colour spaces, names,
 * mixing and contrast. Two sample colours, one opaque and one half transparent, run through the
 * notations, because opacity often changes the syntax. Results of floating-point conversions are
 * compared with a tolerance, while text and values that must come out exactly use equality.
 */
#include <cmath>

#include <gtest/gtest.h>

#include "color/names.h"
#include "color/notation.h"
#include "color/operations.h"
#include "color/spaces.h"

namespace calculator {
namespace {

// Green is 128 of 255 rather than one half, which is why the hue below reads 30.1 and not 30
// degrees.
constexpr Color kOrange = {1, 128 / 255.0, 0};
constexpr Color kBlue = {58 / 255.0, 123 / 255.0, 213 / 255.0, 0.5};

// The index in the message tells which of the three channels failed.
void expect_near(const Channels& actual, const Channels& expected, double tolerance = 1e-12) {
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(actual[i], expected[i], tolerance) << i;
}

TEST(Color, IsWrittenInEveryNotation) {
  // A fixed notation is kept whatever the opacity: `Hex` drops it, `HexAlpha` writes 0.5 as 80
  // (127.5 rounded up to 128), and the CSS 4 forms add it after a slash only when the colour is
  // translucent.
  const struct {
    ColorNotation notation;
    std::string_view opaque;
    std::string_view translucent;
  } kCases[] = {
      {ColorNotation::Hex, "#FF8000", "#3A7BD5"},
      {ColorNotation::HexAlpha, "#FF8000FF", "#3A7BD580"},
      {ColorNotation::Rgba, "rgba(255, 128, 0, 1)", "rgba(58, 123, 213, 0.5)"},
      {ColorNotation::RgbaPercentage, "rgba(100%, 50.2%, 0%, 1)", "rgba(22.7%, 48.2%, 83.5%, 0.5)"},
      {ColorNotation::RgbCss4, "rgb(255, 128, 0)", "rgb(58 123 213 / 50%)"},
      {ColorNotation::Hsl, "hsl(30.1deg, 100%, 50%)", "hsl(215deg, 64.9%, 53.1%)"},
      {ColorNotation::Hsla, "hsl(30.1deg, 100%, 50%, 1)", "hsl(215deg, 64.9%, 53.1%, 0.5)"},
      {ColorNotation::HslCss4, "hsl(30.1deg 100% 50%)", "hsl(215deg 64.9% 53.1% / 50%)"},
      {ColorNotation::Hwb, "hwb(30.1deg 0% 0%)", "hwb(215deg 22.7% 16.5% / 50%)"},
      {ColorNotation::Lab, "lab(67.8% 45.5 74.8)", "lab(50.9% 2.6 -53.3 / 50%)"},
      {ColorNotation::Lch, "lch(67.8% 87.6 58.7deg)", "lch(50.9% 53.4 273deg / 50%)"},
      {ColorNotation::Oklab, "oklab(73.2% 0.112 0.148)", "oklab(58.6% -0.0339 -0.149 / 50%)"},
      {ColorNotation::Oklch, "oklch(73.2% 0.186 53deg)", "oklch(58.6% 0.153 257deg / 50%)"},
      {ColorNotation::NsColor, "NSColor(red: 1, green: 0.502, blue: 0, alpha: 1)",
       "NSColor(red: 0.227, green: 0.482, blue: 0.835, alpha: 0.5)"},
  };
  for (const auto& [notation, opaque, translucent] : kCases) {
    EXPECT_EQ(format_color(kOrange, notation), opaque);
    EXPECT_EQ(format_color(kBlue, notation), translucent);
  }
}

TEST(Color, IsWrittenAsAskedUnlessOpacityNeedsMore) {
  // Here the format is a wish: a translucent colour gets two more hex digits, `rgba` for `rgb`, or
  // one more component, so that its opacity isn't lost.
  const struct {
    std::string_view name;
    std::string_view opaque;
    std::string_view translucent;
  } kCases[] = {
      {"hex", "#FF8000", "#3A7BD580"},
      {"rgb", "rgb(255, 128, 0)", "rgba(58, 123, 213, 0.5)"},
      {"hsl", "hsl(30.1deg, 100%, 50%)", "hsl(215deg, 64.9%, 53.1%, 0.5)"},
      {"hsb", "hsb(30.1deg, 100%, 100%)", "hsb(215deg, 72.8%, 83.5%, 0.5)"},
      {"cmyk", "cmyk(0%, 49.8%, 100%, 0%)", "cmyk(72.8%, 42.3%, 0%, 16.5%, 0.5)"},
  };
  for (const auto& [name, opaque, translucent] : kCases) {
    const ColorFormat format = color_format_from_name(name).value();
    EXPECT_EQ(format_color_as(kOrange, format), opaque);
    EXPECT_EQ(format_color_as(kBlue, format), translucent);
  }
  // Black has no light left to divide by in the usual CMYK formula, so its first three components
  // must come out as 0 and not NaN.
  EXPECT_EQ(format_color_as({0, 0, 0}, ColorFormat::Cmyk), "cmyk(0%, 0%, 0%, 100%)");
  // "color" is no notation that can be asked for, although the enum has a value for it.
  EXPECT_EQ(color_format_from_name("color"), std::nullopt);
}

TEST(Color, ComponentsHaveThreeDigits) {
  const struct {
    double value;
    std::string_view text;
  } kCases[] = {
      {127.5, "128"},  {0.05, "0.05"},   {53.2408, "53.2"}, {0.001234, "0.00123"},
      {1.005, "1.01"}, {1234.5, "1230"}, {999.6, "1000"},   {-0.5, "-0.5"},
      {0.9996, "1"},   {1e-13, "0"},     {NAN, "0"},
  };
  for (const auto& [value, text] : kCases) EXPECT_EQ(format_color_component(value), text);
}

TEST(Color, SpacesLeadBackToTheSameColor) {
  // The trips through Lab and Oklab get a looser tolerance than HSL, since they pass through
  // matrices and powers.
  const Channels srgb = kBlue.rgb();
  expect_near(srgb_from_hsl(srgb_to_hsl(srgb)), srgb);
  expect_near(srgb_from_lab(srgb_to_lab(srgb)), srgb, 1e-9);
  expect_near(srgb_from_oklab(srgb_to_oklab(srgb)), srgb, 1e-9);
  expect_near(srgb_from_hsv(215, 0.5, 0), {0, 0, 0});
  // Whiteness and blackness add up to more than 1, so they are scaled to a gray of 0.6 / 1.2 =
  // 0.5.
  expect_near(srgb_from_hwb(0, 0.6, 0.6), {0.5, 0.5, 0.5});
  // A hue of -240 wraps to 120, green: the top channel is 1 - 0.2 = 0.8 and the others are the
  // whiteness, 0.2.
  expect_near(srgb_from_hwb(-240, 0.2, 0.2), {0.2, 0.8, 0.2});
}

TEST(Color, NamedSpacesAgreeOnWhiteAndGray) {
  for (const auto* space :
       {"srgb", "srgb-linear", "display-p3", "a98-rgb", "prophoto-rgb", "rec2020"}) {
    expect_near(srgb_from_named_space(space, {1, 1, 1}).value(), {1, 1, 1}, 1e-9);
    expect_near(srgb_from_named_space(space, {0, 0, 0}).value(), {0, 0, 0}, 1e-9);
  }
  // These are the coordinates of D50 white. They must be adapted to the D65 white of sRGB, or
  // white would come out tinted.
  expect_near(srgb_from_named_space("xyz-d50", {0.9642956764295677, 1, 0.8251046025104602}).value(),
              {1, 1, 1}, 1e-9);
  EXPECT_EQ(srgb_from_named_space("foo", {1, 1, 1}), std::nullopt);
}

TEST(Color, ColorsOutsideSrgbKeepLightnessAndHue) {
  // Clipping would give pure green.
  expect_near(srgb_from_named_space("display-p3", {0, 1, 0}).value(), {0, 0.98576, 0.15974}, 1e-5);
  // At lightness 1 or 0 the remaining chroma is ignored, and the result is exactly white or black.
  EXPECT_EQ(srgb_from_oklab({1, 0.3, 0.3}), (Channels{1, 1, 1}));
  EXPECT_EQ(srgb_from_oklab({0, 0.3, 0.3}), (Channels{0, 0, 0}));
}

TEST(Color, HasCssNames) {
  // Equality also compares the notation, so the colour has to come back marked as `Named`.
  EXPECT_EQ(find_named_color("indianred"),
            (Color{205 / 255.0, 92 / 255.0, 92 / 255.0, 1, ColorFormat::Named}));
  EXPECT_EQ(find_named_color("darkslategrey"), find_named_color("darkslategray"));
  EXPECT_EQ(find_named_color("transparent").value().alpha, 0);
  // Lookup expects the joined form; spaces aren't removed from the query.
  EXPECT_EQ(find_named_color("dark slate gray"), std::nullopt);
}

TEST(Color, TakesTheNameOfTheNearest) {
  EXPECT_EQ(nearest_color_name({0, 1, 1}), "Cyan");  // not the equal Aqua, which comes later
  EXPECT_EQ(nearest_color_name({0.995, 0, 0}), "Red");
  EXPECT_EQ(nearest_color_name({0.3, 0.9, 0.5}), std::nullopt);
  // Pure red, but translucent, so it gets no name however close its channels are.
  EXPECT_EQ(nearest_color_name({1, 0, 0, 0.5}), std::nullopt);
}

TEST(Color, IsMixedByWeightAndOpacity) {
  const Color red = {1, 0, 0};
  EXPECT_EQ(mix_colors(red, {0, 0, 1}, 0.5), (Color{0.5, 0, 0.5}));
  // Channels are weighted by opacity as well: the transparent blue adds no tint and only halves
  // the alpha.
  EXPECT_EQ(mix_colors(red, {0, 0, 1, 0}, 0.5), (Color{1, 0, 0, 0.5}));
  // With no opacity on either side those weights would sum to 0, so the plain ones apply. The 0.25
  // is the share of the first colour.
  EXPECT_EQ(mix_colors({1, 0, 0, 0}, {0, 0, 1, 0}, 0.25), (Color{0.25, 0, 0.75, 0}));
  EXPECT_EQ(complement_color({1, 0.5, 0}), (Color{0, 0.5, 1}));
  // Gray takes the HSL lightness, (1 + 0) / 2 for red, and not the perceived brightness.
  EXPECT_EQ(grayscale_color(red), (Color{0.5, 0.5, 0.5}));
  EXPECT_EQ(lighten_color({0, 0, 0}, 0.25), (Color{0.25, 0.25, 0.25}));
  EXPECT_EQ(saturate_color(red, -1), (Color{0.5, 0.5, 0.5}));
}

TEST(Color, ContrastIsNeverShownBetterThanItIs) {
  const struct {
    double ratio;
    std::string_view rating;
  } kCases[] = {
      {21, "21:1 AAA"},
      {7, "7:1 AAA"},
      {4.5, "4.5:1 AA"},
      {4.4999, "4.49:1 AA Large"},
      {4.456, "4.46:1 AA Large"},
      {3.2, "3.2:1 AA Large"},
      {1, "1:1 Fail"},
  };
  for (const auto& [ratio, rating] : kCases) EXPECT_EQ(wcag_contrast_rating(ratio), rating);
  const Color black = {0, 0, 0};
  const Color white = {1, 1, 1};
  EXPECT_NEAR(contrast_ratio(black, white), 21, 1e-9);
  EXPECT_NEAR(contrast_ratio(kBlue, kBlue), 1, 1e-9);
  // Half-transparent black is first laid over the white, which gives a gray of 0.5 with luminance
  // 0.214 and a ratio of about 3.98.
  EXPECT_NEAR(contrast_ratio({0, 0, 0, 0.5}, white), 1.05 / (0.2140411 + 0.05), 1e-6);
}

}  // namespace
}  // namespace calculator
