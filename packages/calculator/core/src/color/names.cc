/*
 * Translates between colours and CSS names using one table of packed RGB values. Looking up a name
 * goes through a map of joined lower-case spellings; finding a name for a colour compares it in
 * Oklab with every row. Both structures are built once, on first use.
 */
#include "color/names.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>

#include "color/spaces.h"
#include "text/ascii.h"
#include "text/string_map.h"

namespace calculator {
namespace {

struct NamedColor {
  std::string_view name;
  std::uint32_t rgb;

  Channels channels() const {
    return {(rgb >> 16) / 255.0, (rgb >> 8 & 0xFF) / 255.0, (rgb & 0xFF) / 255.0};
  }
};

constexpr NamedColor kColors[] = {
#include "tables/colors.inc"
};

/// By name in lower case without spaces, with "grey" as well as "gray".
StringMap<const NamedColor*> map_joined_names() {
  StringMap<const NamedColor*> colors;
  for (const NamedColor& color : kColors) {
    std::string name = to_ascii_lower(color.name);
    std::erase(name, ' ');
    // `try_emplace` keeps the earlier row if a name repeats. The "gray" key must be stored before
    // the replacement below, which changes `name` in place.
    colors.try_emplace(name, &color);
    const std::size_t gray = name.find("gray");
    if (gray != name.npos) colors.try_emplace(name.replace(gray, 4, "grey"), &color);
  }
  return colors;
}

}  // namespace

std::optional<Color> find_named_color(std::string_view name) {
  // Handled apart because a row has 24 bits of colour and no opacity.
  if (name == "transparent") return Color{0, 0, 0, 0, ColorFormat::Named};
  static const auto kByName = map_joined_names();
  const auto color = kByName.find(name);
  if (color == kByName.end()) return std::nullopt;
  return Color{.format = ColorFormat::Named}.with_rgb(color->second->channels());
}

std::optional<std::string_view> nearest_color_name(const Color& color) {
  constexpr double kOpaque = 0.999;
  // Kept in the order of `kColors`, so that a position here is also the row of the name.
  static const auto kOklab = [] {
    std::array<Channels, std::size(kColors)> oklab;
    std::ranges::transform(kColors, oklab.begin(),
                           [](const NamedColor& row) { return srgb_to_oklab(row.channels()); });
    return oklab;
  }();

  if (color.alpha < kOpaque) return std::nullopt;
  const Channels own = srgb_to_oklab(color.rgb());
  const auto difference = [&](const Channels& other) { return oklab_difference(own, other); };
  // Takes the first of equal minima, so the table's order decides between two names for one
  // colour.
  const auto* nearest = std::ranges::min_element(kOklab, {}, difference);
  if (difference(*nearest) > kNoticeableDifference) return std::nullopt;
  return kColors[nearest - kOklab.begin()].name;
}

}  // namespace calculator
