#include "color/names.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>

#include "color/spaces.h"
#include "text/ascii.h"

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

/// Whether a lower-case word is the name without its spaces.
constexpr bool is_joined_name(std::string_view word, std::string_view name) {
  for (const char c : name) {
    if (c == ' ') continue;
    if (word.empty() || word.front() != ascii_lower(c)) return false;
    word.remove_prefix(1);
  }
  return word.empty();
}

/// The table has the spelling "gray" only.
const NamedColor* find_joined_name(std::string_view word) {
  std::string american;
  if (const std::size_t grey = word.find("grey"); grey != word.npos) {
    american = word;
    american[grey + 2] = 'a';
    word = american;
  }
  const auto* color = std::ranges::find_if(
      kColors, [&](const NamedColor& row) { return is_joined_name(word, row.name); });
  return color != std::end(kColors) ? color : nullptr;
}

}  // namespace

std::optional<Color> find_named_color(std::string_view name) {
  if (name == "transparent") return Color{0, 0, 0, 0, ColorFormat::Named};
  const NamedColor* color = find_joined_name(name);
  if (color == nullptr) return std::nullopt;
  return Color{.format = ColorFormat::Named}.with_rgb(color->channels());
}

std::optional<std::string_view> nearest_color_name(const Color& color) {
  constexpr double kOpaque = 0.999;
  static const auto kOklab = [] {
    std::array<Channels, std::size(kColors)> oklab;
    std::ranges::transform(kColors, oklab.begin(),
                           [](const NamedColor& row) { return srgb_to_oklab(row.channels()); });
    return oklab;
  }();

  if (color.alpha < kOpaque) return std::nullopt;
  const Channels own = srgb_to_oklab(color.rgb());
  const auto difference = [&](const Channels& other) { return oklab_difference(own, other); };
  const auto* nearest = std::ranges::min_element(kOklab, {}, difference);
  if (difference(*nearest) > kNoticeableDifference) return std::nullopt;
  return kColors[nearest - kOklab.begin()].name;
}

}  // namespace calculator
