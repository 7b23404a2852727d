// The named colours of CSS.
#pragma once

#include <optional>
#include <string_view>

#include "color/color.h"

namespace calculator {

/// The colour that CSS calls "darkslategray" or "darkslategrey", or "transparent". Lower case only.
std::optional<Color> find_named_color(std::string_view name);

/// "Dark Slate Gray": the name of the colour itself or of one that looks the same. Translucent
/// colours have none.
std::optional<std::string_view> nearest_color_name(const Color& color);

}  // namespace calculator
