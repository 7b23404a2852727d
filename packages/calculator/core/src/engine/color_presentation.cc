/*
 * Turns a color into a result: its text in the format that the color carries, and a JSON value
 * with the same color in the offered notations, its nearest name and its channels. Both tables are
 * indexed by the number of an enum value, so their order must follow the enums.
 */
#include <array>

#include "color/names.h"
#include "color/notation.h"
#include "engine/presentation.h"

namespace calculator {
namespace {

/// By `ColorFormat`.
constexpr std::array<std::string_view, 17> kFormatNames = {
    "hex",   "rgb", "rgba", "hsl",  "hsla",  "hwb",     "lab",     "lch",  "oklab",
    "oklch", "hsv", "hsb",  "cmyk", "color", "nsColor", "uiColor", "name",
};

struct OfferedFormat {
  std::string_view id;
  std::string_view label;
};
/// By `ColorNotation`.
constexpr std::array<OfferedFormat, 15> kOfferedFormats = {{
    {"hex", "Hex"},
    {"hexAlpha", "Hex with Alpha"},
    {"rgba", "RGBA"},
    {"rgbaPercentage", "RGBA (Percentage)"},
    {"rgbCss4", "RGB (CSS4)"},
    {"hsl", "HSL"},
    {"hsla", "HSL with Alpha"},
    {"hslCss4", "HSL (CSS4)"},
    {"hwb", "HWB"},
    {"lab", "Lab"},
    {"lch", "LCH"},
    {"oklab", "Oklab"},
    {"oklch", "Oklch"},
    {"nsColor", "NSColor (macOS)"},
    {"uiColor", "UIColor (iOS)"},
}};

}  // namespace

ResultPresentation present(const Color& color, const ParserContext& parsed) {
  std::vector<JsonText> formats;
  for (std::size_t i = 0; i < kOfferedFormats.size(); ++i) {
    // The position in the table is the notation, so an entry out of place would put its label on
    // another notation's text.
    formats.push_back({{"id", kOfferedFormats[i].id},
                       {"label", kOfferedFormats[i].label},
                       {"value", format_color(color, static_cast<ColorNotation>(i))}});
  }
  const std::optional<std::string_view> name = nearest_color_name(color);
  // `computed` tells a color that came out of an operation from one that was just written down.
  // The name is null when none was found.
  return {format_color_as(color, color.format),
          {{"computed", parsed.operation_count != 0},
           {"format", kFormatNames[static_cast<std::size_t>(color.format)]},
           {"formats", JsonText::array(formats)},
           {"name", name ? JsonText(*name) : JsonText()},
           {"srgb", {{"a", color.alpha}, {"b", color.blue}, {"g", color.green}, {"r", color.red}}}},
          "color"};
}

}  // namespace calculator
