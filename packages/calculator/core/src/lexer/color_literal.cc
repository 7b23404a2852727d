/*
 * Recognizes a colour at a given position, written as "#" with digits or as a function call, and
 * returns it with the number of characters it took. For a call, scan_function finds the name and
 * the closing bracket and turns white space into plain spaces; Arguments then hands out names,
 * numbers and marks from left to right. The reader chosen by the format checks syntax and ranges
 * and arrives at sRGB channels. A failure at any step gives up the whole literal.
 */
#include "lexer/color_literal.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>
#include <string>

#include "color/notation.h"
#include "color/spaces.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// These limits keep a failed scan short, since each bracket is searched for only within them.
constexpr std::size_t kMaxFunctionName = 8;
constexpr std::size_t kMaxArguments = 95;  // characters between the brackets

enum class Unit : std::uint8_t { None, Percent, Angle };

struct UnitName {
  std::string_view name;
  Unit unit;
  double factor = 1;  // of an angle: degrees
};

// The empty name stands for a plain number. take_component multiplies by the factor, so angles
// leave it in degrees: "0.5turn" becomes 180.
constexpr UnitName kUnits[] = {
    {"", Unit::None},
    {"%", Unit::Percent},
    {"deg", Unit::Angle},
    {"grad", Unit::Angle, 0.9},
    {"rad", Unit::Angle, 180 / std::numbers::pi},
    {"turn", Unit::Angle, 360},
};

struct Component {
  double value = 0;
  Unit unit = Unit::None;
};

/// What stands between the brackets of a colour function, read from left to right.
class Arguments {
 public:
  // Holds only a view, so the text must outlive this object.
  explicit Arguments(std::string_view text) : rest_(text) { skip_space(); }

  bool at_end() const { return rest_.empty(); }
  /// Whether there was any.
  bool skip_space() {
    // Looks for " " alone, since scan_function has already replaced other white space.
    const std::size_t spaces = std::min(rest_.find_first_not_of(' '), rest_.size());
    rest_.remove_prefix(spaces);
    return spaces > 0;
  }
  // Drops the character and the spaces after it, or leaves everything as it was.
  bool take(char c) {
    if (!rest_.starts_with(c)) return false;
    rest_.remove_prefix(1);
    skip_space();
    return true;
  }
  /// The characters up to the next space, or up to the first that the name may not have.
  std::string take_name() {
    const std::size_t end = std::min(rest_.find_first_of(" :,/"), rest_.size());
    std::string name = to_ascii_lower(rest_.substr(0, end));
    rest_.remove_prefix(end);
    skip_space();
    return name;
  }
  /// A number with its unit: "50%", "+.5turn". The space after it is left.
  std::optional<Component> take_component() {
    const std::size_t sign = rest_.starts_with('+') || rest_.starts_with('-') ? 1 : 0;
    // A digit or a point must come next. This keeps out "inf" and "nan", which from_chars would
    // accept, and double signs such as "+-5".
    if (sign == rest_.size() || (!is_ascii_digit(rest_[sign]) && rest_[sign] != '.')) {
      return std::nullopt;
    }
    double value = 0;
    // from_chars accepts a leading "-" but not a "+", so the plus is stepped over.
    const char* const start = rest_.data() + rest_.starts_with('+');
    const auto [end, error] =
        std::from_chars(start, rest_.data() + rest_.size(), value, std::chars_format::fixed);
    // A number may start with the point but not end with it: ".5" is read and "5." is not.
    // Exponents aren't read either, so "1e3" stops after the 1 and then fails on the unit "e".
    if (error != std::errc() || end[-1] == '.') return std::nullopt;
    rest_.remove_prefix(end - rest_.data());

    // All the letters together must match a unit, so an unknown suffix rejects the number. Without
    // letters the empty name matches.
    const auto* unit_end =
        std::ranges::find_if_not(rest_, [](char c) { return is_ascii_letter(c) || c == '%'; });
    const std::string name = to_ascii_lower({rest_.begin(), unit_end});
    const auto* unit = std::ranges::find(kUnits, name, &UnitName::name);
    if (unit == std::end(kUnits)) return std::nullopt;
    rest_.remove_prefix(name.size());
    return Component{value * unit->factor, unit->unit};
  }

 private:
  std::string_view rest_;
};

struct Components {
  std::array<Component, 4> values;
  // The plain number 1, so that a colour written without alpha is opaque.
  Component alpha{1};
  bool commas = false;
};

/// "255, 0, 0, 0.5" or "255 0 0 / 50%"
std::optional<Components> read_components(Arguments& arguments, std::size_t count) {
  Components components;
  for (std::size_t i = 0; i < count; ++i) {
    // take_component leaves the space behind a value, which shows here whether two values stood
    // apart; "50%50%" is rejected.
    const bool separated = arguments.skip_space();
    // What follows the first value decides the style for the rest. After "255," the later values
    // need commas too; after "255 0" they need spaces, and a comma is refused.
    if (i == 1) components.commas = arguments.take(',');
    if (i > 1 && components.commas && !arguments.take(',')) return std::nullopt;
    if (i > 0 && !components.commas && !separated) return std::nullopt;
    const std::optional<Component> component = arguments.take_component();
    if (!component) return std::nullopt;
    components.values[i] = *component;
  }
  arguments.skip_space();
  if (arguments.at_end()) return components;
  // The style also fixes the mark before alpha: a comma with commas, a slash with spaces.
  if (!arguments.take(components.commas ? ',' : '/')) return std::nullopt;
  const std::optional<Component> alpha = arguments.take_component();
  arguments.skip_space();
  if (!alpha || !arguments.at_end()) return std::nullopt;
  components.alpha = *alpha;
  return components;
}

/// What a component may be and how it becomes a number.
struct ComponentRule {
  double hundred_percent = 0;  // what 100% stands for; 0: percentages are not allowed
  double unit_number = 0;      // the plain number that stands for 1; 0: numbers are not allowed
  bool bounded = false;        // the result must lie within 0 to 1
  bool angle = false;
};

constexpr ComponentRule kHue = {.angle = true};
constexpr ComponentRule kPercentage = {1, 0, true};
constexpr ComponentRule kPercentageOrNumber = {1, 100, true};
// 51 and 20% both become 0.2.
constexpr ComponentRule kByte = {1, 255, true};
constexpr ComponentRule kAlpha = {1, 1, true};
constexpr ComponentRule kCoordinate = {1, 1};
constexpr ComponentRule kLabLightness = {100, 1};
// 40% becomes 50, and a plain 50 stays 50. The rule isn't bounded, so negative values pass.
constexpr ComponentRule kLabAxis = {125, 1};
constexpr ComponentRule kLabChroma = {150, 1};
constexpr ComponentRule kOklabAxis = {0.4, 1};

std::optional<double> apply_rule(const ComponentRule& rule, const Component& component) {
  if (rule.angle) {
    // A plain number counts as degrees. The angle isn't brought into 0 to 360 here, so -90 and 450
    // pass as they are.
    return component.unit != Unit::Percent ? std::optional(component.value) : std::nullopt;
  }
  double value = 0;
  if (component.unit == Unit::Percent && rule.hundred_percent != 0) {
    value = component.value * rule.hundred_percent / 100;
  } else if (component.unit == Unit::None && rule.unit_number != 0) {
    value = component.value / rule.unit_number;
  } else {
    return std::nullopt;
  }
  // Out of range means no colour at all, not the nearest one: "rgb(300 0 0)" is rejected.
  if (rule.bounded && (value < 0 || value > 1)) return std::nullopt;
  return value;
}

using Values = std::array<double, 4>;

/// Chroma and hue as the two axes of a Lab space.
Channels from_polar(const Values& lch) {
  const double hue = lch[2] * std::numbers::pi / 180;
  // A negative chroma counts as 0; left negative, it would point to the opposite hue.
  const double chroma = std::max(lch[1], 0.0);
  return {lch[0], chroma * std::cos(hue), chroma * std::sin(hue)};
}

Channels from_rgb(const Values& v) { return {v[0], v[1], v[2]}; }
Channels from_hsl(const Values& v) { return srgb_from_hsl({v[0], v[1], v[2]}); }
Channels from_hsv(const Values& v) { return srgb_from_hsv(v[0], v[1], v[2]); }
Channels from_hwb(const Values& v) { return srgb_from_hwb(v[0], v[1], v[2]); }
// The fourth value darkens the other three alike: 0, 1, 1, 0 gives pure red, and a fourth value of
// 1 gives black whatever the others are.
Channels from_cmyk(const Values& v) {
  return {(1 - v[3]) * (1 - v[0]), (1 - v[3]) * (1 - v[1]), (1 - v[3]) * (1 - v[2])};
}
Channels from_lab(const Values& v) { return srgb_from_lab({v[0], v[1], v[2]}); }
Channels from_lch(const Values& v) { return srgb_from_lab(from_polar(v)); }
Channels from_oklab(const Values& v) { return srgb_from_oklab({v[0], v[1], v[2]}); }
Channels from_oklch(const Values& v) { return srgb_from_oklab(from_polar(v)); }

// Ties a format to its syntax, the rules for its components and the conversion. With three
// components the fourth rule keeps its defaults and isn't used.
struct ColorFunction {
  ColorFormat format;
  bool allows_commas;
  std::array<ComponentRule, 4> rules;
  Channels (*to_srgb)(const Values& values);

  std::size_t component_count() const { return format == ColorFormat::Cmyk ? 4 : 3; }
};

// read_color uses the row it finds without checking, so a format that gets as far as read_function
// must have one here.
constexpr ColorFunction kFunctions[] = {
    {ColorFormat::Rgb, true, {kByte, kByte, kByte}, from_rgb},
    {ColorFormat::Rgba, true, {kByte, kByte, kByte}, from_rgb},
    {ColorFormat::Hsl, true, {kHue, kPercentage, kPercentage}, from_hsl},
    {ColorFormat::Hsla, true, {kHue, kPercentage, kPercentage}, from_hsl},
    {ColorFormat::Hsv, true, {kHue, kPercentageOrNumber, kPercentageOrNumber}, from_hsv},
    {ColorFormat::Hsb, true, {kHue, kPercentageOrNumber, kPercentageOrNumber}, from_hsv},
    {ColorFormat::Cmyk,
     true,
     {kPercentageOrNumber, kPercentageOrNumber, kPercentageOrNumber, kPercentageOrNumber},
     from_cmyk},
    {ColorFormat::Hwb, false, {kHue, kPercentage, kPercentage}, from_hwb},
    {ColorFormat::Lab, false, {kLabLightness, kLabAxis, kLabAxis}, from_lab},
    {ColorFormat::Lch, false, {kLabLightness, kLabChroma, kHue}, from_lch},
    {ColorFormat::Oklab, false, {kCoordinate, kOklabAxis, kOklabAxis}, from_oklab},
    {ColorFormat::Oklch, false, {kCoordinate, kOklabAxis, kHue}, from_oklch},
};

std::optional<Color> finish_color(const Channels& srgb, const Component& alpha,
                                  ColorFormat format) {
  const std::optional<double> opacity = apply_rule(kAlpha, alpha);
  if (!opacity) return std::nullopt;
  // Lab and wide spaces can describe colours outside sRGB, so their channels are clamped, while an
  // alpha out of range is refused above.
  const auto inside = [](double channel) { return std::clamp(channel, 0.0, 1.0); };
  return Color{inside(srgb[0]), inside(srgb[1]), inside(srgb[2]), *opacity, format};
}

std::optional<Color> read_function(const ColorFunction& function, Arguments& arguments) {
  const auto components = read_components(arguments, function.component_count());
  if (!components || (components->commas && !function.allows_commas)) return std::nullopt;
  Values values{};
  for (std::size_t i = 0; i < function.component_count(); ++i) {
    const auto value = apply_rule(function.rules[i], components->values[i]);
    if (!value) return std::nullopt;
    values[i] = *value;
  }
  // With commas "rgb" is the older form, which does not mix numbers and percentages.
  const auto& [red, green, blue, unused] = components->values;
  // Comparing the conversion covers both "rgb" and "rgba". "rgb(100%, 0, 0)" is refused, while
  // "rgb(100% 0 0)" is read.
  const bool is_rgb = function.to_srgb == from_rgb;
  if (is_rgb && components->commas && (red.unit != green.unit || red.unit != blue.unit)) {
    return std::nullopt;
  }
  return finish_color(function.to_srgb(values), components->alpha, function.format);
}

/// "display-p3 1 0 0 / 50%"
std::optional<Color> read_color_in_space(Arguments& arguments) {
  const std::string space = arguments.take_name();
  const auto components = read_components(arguments, 3);
  if (!components || components->commas) return std::nullopt;
  Channels channels;
  for (std::size_t i = 0; i < channels.size(); ++i) {
    // The rule isn't bounded: a coordinate below 0 or above 1 goes into the conversion, and only
    // the sRGB result is clamped.
    const auto value = apply_rule(kCoordinate, components->values[i]);
    if (!value) return std::nullopt;
    channels[i] = *value;
  }
  const auto srgb = srgb_from_named_space(space, channels);
  if (!srgb) return std::nullopt;
  return finish_color(*srgb, components->alpha, ColorFormat::Color);
}

/// "red: 255/255.0, green: 0.5, blue: 0, alpha: 1"
std::optional<Color> read_labelled_channels(Arguments& arguments, ColorFormat format) {
  const auto take_number = [&]() -> std::optional<double> {
    const auto number = arguments.take_component();
    if (!number || number->unit != Unit::None) return std::nullopt;
    // take_component leaves the space, but a mark or the end is looked for next.
    arguments.skip_space();
    return number->value;
  };
  Values values;
  // The labels must come in this order, and alpha can't be left out.
  static constexpr std::string_view kLabels[] = {"red", "green", "blue", "alpha"};
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (i > 0 && !arguments.take(',')) return std::nullopt;
    if (arguments.take_name() != kLabels[i] || !arguments.take(':')) return std::nullopt;
    const std::optional<double> value = take_number();
    // Without a slash the divisor is 1. After a slash a number must follow: "255/255.0" gives 1.
    const std::optional<double> divisor = arguments.take('/') ? take_number() : 1;
    if (!value || !divisor) return std::nullopt;
    values[i] = *value / *divisor;
    // Written as a negation so that NaN fails too: 0/0 makes the comparisons false. 1/0 is
    // infinite and fails the upper bound.
    if (!(values[i] >= 0 && values[i] <= 1)) return std::nullopt;
  }
  if (!arguments.at_end()) return std::nullopt;
  return Color{values[0], values[1], values[2], values[3], format};
}

/// "#rgb", "#rgba", "#rrggbb", "#rrggbbaa"
std::optional<ColorLiteral> scan_hexadecimal(std::u32string_view text) {
  std::array<int, 8> digits{};
  std::size_t count = 0;
  // Starts behind the "#", so `count` is the number of digits.
  for (text.remove_prefix(1); count < text.size(); ++count) {
    const char32_t c = text[count];
    const bool is_digit = is_ascii_digit(c);
    // Setting this bit turns "A" to "F" into lower case and leaves "a" to "f" alone.
    const char32_t letter = c | 0x20;
    if (!is_digit && (letter < 'a' || letter > 'f')) break;
    if (count == digits.size()) return std::nullopt;
    digits[count] = static_cast<int>(is_digit ? c - '0' : letter - 'a' + 10);
  }
  // Keeps "#fffg" from being read as "#fff" with something after it.
  if (count < text.size() && is_letter_or_digit(text[count])) return std::nullopt;

  // Alpha stays 1 unless a fourth digit or pair replaces it.
  Values channels = {0, 0, 0, 1};
  if (count == 3 || count == 4) {
    // A single digit stands for the same digit twice: f is 15 * 17 = 255, and 8 is 136, which is
    // 88 in hexadecimal.
    for (std::size_t i = 0; i < count; ++i) channels[i] = digits[i] * 17 / 255.0;
  } else if (count == 6 || count == 8) {
    for (std::size_t i = 0; i < count / 2; ++i) {
      channels[i] = (digits[2 * i] * 16 + digits[2 * i + 1]) / 255.0;
    }
  } else {
    return std::nullopt;
  }
  return ColorLiteral{{channels[0], channels[1], channels[2], channels[3]}, count + 1};
}

std::optional<Color> read_color(ColorFormat format, std::string_view text) {
  Arguments arguments(text);
  // This format and the two below have a syntax of their own and no row in kFunctions, so they
  // must be handled before the lookup.
  if (format == ColorFormat::Color) return read_color_in_space(arguments);
  if (format == ColorFormat::NsColor || format == ColorFormat::UiColor) {
    return read_labelled_channels(arguments, format);
  }
  return read_function(*std::ranges::find(kFunctions, format, &ColorFunction::format), arguments);
}

/// "hsl(180deg 100% 50%)"
std::optional<ColorLiteral> scan_function(std::u32string_view text) {
  // The extra character leaves room for the bracket after a name of full length.
  const std::size_t bracket = text.substr(0, kMaxFunctionName + 1).find(U'(');
  if (bracket == text.npos) return std::nullopt;
  const std::u32string_view name = text.substr(0, bracket);
  // Only ASCII letters pass, so narrowing the name to char below loses nothing.
  if (!std::ranges::all_of(name, is_ascii_letter)) return std::nullopt;
  const auto format =
      color_function_from_name(to_ascii_lower(std::string(name.begin(), name.end())));
  if (!format) return std::nullopt;

  text.remove_prefix(bracket + 1);
  const std::size_t end = text.substr(0, kMaxArguments + 1).find(U')');
  if (end == text.npos) return std::nullopt;
  std::string arguments;
  for (const char32_t c : text.substr(0, end)) {
    // The readers work on single bytes and know one kind of space, so other white space becomes "
    // " and any other character beyond ASCII ends the attempt.
    if (c >= 0x80 && !is_white_space(c)) return std::nullopt;
    arguments += is_white_space(c) ? ' ' : static_cast<char>(c);
  }
  const std::optional<Color> color = read_color(*format, arguments);
  if (!color) return std::nullopt;
  // Counts the name, both brackets and what lies between: "rgb(1 2 3)" is 3 + 1 + 5 + 1 = 10.
  return ColorLiteral{*color, bracket + 1 + end + 1};
}

}  // namespace

std::optional<ColorLiteral> scan_color_literal(std::u32string_view characters, std::size_t start) {
  // `start` must not lie beyond the end, where substr throws. At the end itself the text is empty
  // and no colour is found.
  const std::u32string_view text = characters.substr(start);
  if (text.starts_with(U'#')) return scan_hexadecimal(text);
  return scan_function(text);
}

}  // namespace calculator
