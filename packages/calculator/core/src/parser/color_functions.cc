// Sentences about colours: "mix 30% red with navy", "lighten #f80 by 20%", "hue of cyan". A phrase
// that turns out to be none of them is left to other readers, so that nothing here is an error.
#include <algorithm>
#include <string>
#include <utility>

#include "color/names.h"
#include "color/notation.h"
#include "color/operations.h"
#include "color/spaces.h"
#include "parser/parser.h"
#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

// Long enough for names such as "light slate gray".
constexpr std::uint32_t kMaxNameWords = 3;

struct NamedColor {
  Color color;
  std::uint32_t words = 0;
};

/// The longest name at the position, up to a number of words.
std::optional<NamedColor> peek_color_name(const ParserContext& context, std::uint32_t most_words) {
  std::optional<NamedColor> longest;
  // The words are looked up without spaces, so "light slate gray" is sought as "lightslategray".
  std::string joined;
  for (std::uint32_t words = 1; words <= most_words; ++words) {
    const std::string_view word = context.token_source_text(words - 1);
    if (word.empty()) break;
    joined += word;
    // A miss doesn't end the loop, because a longer run of words may be a name where a shorter one
    // isn't. A later hit replaces the earlier one.
    if (const auto color = find_named_color(joined)) longest = {*color, words};
  }
  return longest;
}

// The name must have been peeked at the current position, as its words are stepped over from there
// without another look.
Color take_color_name(ParserContext& context, const NamedColor& name) {
  for (std::uint32_t i = 0; i < name.words; ++i)
    context.annotate_token(context.position++, "color");
  return name.color;
}

/// A colour by name or as any other operand, with its opacity. `name_words` is 0 for the latter.
struct ColorOperand {
  Color color;
  std::uint32_t name_words = 0;
  // A share from 0 to 1. It stays empty if none was written, which weight_of_first tells apart
  // from a written 0%.
  std::optional<double> weight;
};

// Tries a name first and then any primary, so a code like "#f80" and a nested sentence like
// "complement of red" both work. When it returns nothing the position may have moved; the Attempt
// of a caller puts it back.
std::optional<ColorOperand> parse_color_operand(ParserContext& context,
                                                std::uint32_t most_name_words = kMaxNameWords) {
  ColorOperand operand;
  if (const auto name = peek_color_name(context, most_name_words)) {
    operand = {take_color_name(context, *name), name->words, {}};
  } else {
    const CalcResult value = parse_primary(context);
    // A failed primary is treated like one that is no colour, so its error is dropped and the
    // phrase stays free for other readers.
    const Color* color = value ? std::get_if<Color>(&*value) : nullptr;
    if (color == nullptr) return std::nullopt;
    operand.color = *color;
  }
  // Suffixes can follow one another. Each sets the opacity anew, so "red at 50% at 20%" ends at
  // 0.2 and not at 0.1.
  for (;;) {
    const Reading<Color> translucent = parse_color_alpha_suffix(context, operand.color);
    if (!translucent || !*translucent) return operand;
    operand.color = **translucent;
  }
}

std::optional<double> fraction_of_hundred(const Decimal& value) {
  // Both ends count as valid: 0 gives 0 and 100 gives 1. With 150 there is no fraction, so
  // "lighten black by 150" is no colour sentence.
  if (value < 0 || value > 100) return std::nullopt;
  return value.to_double() / 100;
}

// The percent sign or word is required here, unlike after "by" in read_adjustment. The position
// moves only if the weight is valid.
std::optional<double> parse_weight(ParserContext& context) {
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr || !peek_percent_word(context, 1)) return std::nullopt;
  const std::optional<double> weight = fraction_of_hundred(number->value);
  if (weight) context.position += 2;
  return weight;
}

/// "30% red" or "red 30%"
std::optional<ColorOperand> parse_weighted_color(ParserContext& context,
                                                 std::uint32_t most_name_words) {
  const std::optional<double> weight = parse_weight(context);
  std::optional<ColorOperand> operand = parse_color_operand(context, most_name_words);
  // A weight behind the colour is looked for only if none stood before it, so one operand never
  // takes two.
  if (operand) operand->weight = weight ? weight : parse_weight(context);
  return operand;
}

struct ColorPair {
  ColorOperand first;
  ColorOperand second;
};
using OperandParser = std::optional<ColorOperand> (*)(ParserContext&, std::uint32_t);

/// Two colours with or without a word between them. The first takes as many words as its name has,
/// unless that leaves none for the second: "mix lime green" is lime with green.
std::optional<ColorPair> parse_color_pair(ParserContext& context, OperandParser parse_operand,
                                          bool (*eat_separator)(ParserContext&)) {
  // For "mix lime green" the first round takes "lime green" as one name and finds no second
  // colour. That name had 2 words, so the next round allows 1 and reads "lime", then "green". Each
  // round's Attempt returns its tokens before the next begins.
  for (std::uint32_t most_words = kMaxNameWords; most_words > 0;) {
    Attempt attempt(context);
    const std::optional<ColorOperand> first = parse_operand(context, most_words);
    if (!first) return std::nullopt;
    const bool separated = eat_separator(context);
    // A default argument isn't available through a function pointer, so the full word count is
    // passed by hand.
    if (const auto second = parse_operand(context, kMaxNameWords)) {
      return attempt.keep(ColorPair{*first, *second});
    }
    // A shorter first name can't help once a separator was read, and an operand that isn't a name
    // has no words to give up.
    if (separated || first->name_words == 0) return std::nullopt;
    most_words = first->name_words - 1;
  }
  return std::nullopt;
}

/// The share of the first colour; nothing when both weights are 0.
std::optional<double> weight_of_first(const ColorPair& pair) {
  const auto& [first, second] = std::pair(pair.first.weight, pair.second.weight);
  if (!first && !second) return 0.5;
  if (!second) return first;
  // A single weight leaves the rest to the other colour: "red with 30% blue" is 0.7 of red.
  if (!first) return 1 - *second;
  // Two weights of 0 would divide 0 by 0 below.
  if (*first + *second <= 0) return std::nullopt;
  // The weights needn't add up to 100%: 30% and 20% give 0.3 / 0.5 = 0.6 for the first.
  return *first / (*first + *second);
}

/// "red and blue"
std::optional<CalcValue> read_mixture(ParserContext& context) {
  // The opacity suffix is tried on the first colour before this and also begins with "with". It
  // gives the word back unless a number and "opacity" or "alpha" follow, so "red with 30% blue"
  // still finds its separator here.
  const auto pair = parse_color_pair(context, parse_weighted_color, [](ParserContext& context) {
    return context.eat_any_word({"with", "and"}) || context.eat(Symbol::Comma);
  });
  if (!pair) return std::nullopt;
  const std::optional<double> weight = weight_of_first(*pair);
  if (!weight) return std::nullopt;
  return mix_colors(pair->first.color, pair->second.color, *weight);
}

/// "ratio of black on white"
std::optional<CalcValue> read_contrast(ParserContext& context) {
  // This word and the next are both optional, so "contrast black on white" is read as well.
  context.eat_word("ratio");
  context.eat_any_word({"of", "between"});
  const auto pair = parse_color_pair(context, parse_color_operand, [](ParserContext& context) {
    return context.eat_any_word({"against", "and", "vs", "on"});
  });
  if (!pair) return std::nullopt;
  return RawString{wcag_contrast_rating(contrast_ratio(pair->first.color, pair->second.color))};
}

// Taking the change as a template argument gives each one a plain function of the type that the
// table of functions holds.
template <Color (*change)(const Color&)>
std::optional<CalcValue> read_change(ParserContext& context) {
  context.eat_word("of");
  const std::optional<ColorOperand> operand = parse_color_operand(context);
  if (!operand) return std::nullopt;
  return change(operand->color);
}

/// "color of red"
std::optional<CalcValue> read_complement(ParserContext& context) {
  // Only the extra word is eaten here. The "of" after it is left to read_change, which also serves
  // "complement of red".
  context.eat_any_word({"colour", "color"});
  return read_change<complement_color>(context);
}

/// "navy by 20%"; the number is a percentage with or without its sign.
template <Color (*adjust)(const Color&, double), int sign>
std::optional<CalcValue> read_adjustment(ParserContext& context) {
  const std::optional<ColorOperand> operand = parse_color_operand(context);
  if (!operand) return std::nullopt;
  // Without "by" the change is a tenth, so "darken white" lowers the lightness by 0.1.
  std::optional<double> amount = 0.1;
  if (context.eat_word("by")) {
    const auto* number = context.peek_as<token::Number>();
    // Once "by" was read a number from 0 to 100 must follow. Otherwise the whole sentence is given
    // up instead of falling back to a tenth.
    amount = number != nullptr ? fraction_of_hundred(number->value) : std::nullopt;
    if (!amount) return std::nullopt;
    context.position += peek_percent_word(context, 1) ? 2 : 1;
  }
  // The sign lets one operation serve both directions: "darken" is lighten_color with a negative
  // amount.
  return adjust(operand->color, sign * *amount);
}

struct ColorFunction {
  std::string_view word;
  std::optional<CalcValue> (*read)(ParserContext& context);  // what follows the word
};

constexpr ColorFunction kFunctions[] = {
    {"mix", read_mixture},
    {"invert", read_change<invert_color>},
    {"inverse", read_change<invert_color>},
    {"grayscale", read_change<grayscale_color>},
    {"greyscale", read_change<grayscale_color>},
    {"complement", read_complement},
    {"complementary", read_complement},
    {"lighten", read_adjustment<lighten_color, 1>},
    {"darken", read_adjustment<lighten_color, -1>},
    {"saturate", read_adjustment<saturate_color, 1>},
    {"desaturate", read_adjustment<saturate_color, -1>},
    {"contrast", read_contrast},
};

CalcValue as_number(const Decimal& value) { return Number{value}; }
CalcValue as_percentage(const Decimal& value) { return Percentage{value}; }
CalcValue as_degrees(const Decimal& value) { return Quantity{value, {"degrees"_unit}}; }

/// What can be asked of a colour: "hue of cyan".
struct ColorProperty {
  std::string_view word;
  double (*read)(const Color& color);
  // Decimals kept in the stored value. Percentages are stored as fractions, so 4 places there are
  // 2 places of the percentage: 0.2725 is 27.25%.
  int places;
  CalcValue (*as_value)(const Decimal& value);
};

double hue_of(const Color& color) { return srgb_to_hsl(color.rgb()).hue; }
double saturation_of(const Color& color) { return srgb_to_hsl(color.rgb()).saturation; }
double lightness_of(const Color& color) { return srgb_to_hsl(color.rgb()).lightness; }
double luminance_of(const Color& color) { return relative_luminance(color.rgb()); }
template <double Color::*channel, int scale>
double channel_of(const Color& color) {
  // Channels run from 0 to 1. A scale of 255 gives the customary range, while opacity keeps a
  // scale of 1.
  return color.*channel * scale;
}

constexpr ColorProperty kProperties[] = {
    {"hue", hue_of, 2, as_degrees},
    {"saturation", saturation_of, 4, as_percentage},
    {"lightness", lightness_of, 4, as_percentage},
    {"red", channel_of<&Color::red, 255>, 2, as_number},
    {"green", channel_of<&Color::green, 255>, 2, as_number},
    {"blue", channel_of<&Color::blue, 255>, 2, as_number},
    {"alpha", channel_of<&Color::alpha, 1>, 4, as_percentage},
    {"opacity", channel_of<&Color::alpha, 1>, 4, as_percentage},
    {"luminance", luminance_of, 4, as_number},
};

std::optional<CalcValue> read_property(ParserContext& context, const ColorProperty& property) {
  const std::optional<ColorOperand> operand = parse_color_operand(context);
  if (!operand) return std::nullopt;
  // A value that has no decimal form makes the phrase unread, not an error.
  const Result<Decimal> value = decimal_from_f64(property.read(operand->color));
  if (!value) return std::nullopt;
  return property.as_value(value->round(property.places).normalized());
}

/// "red" alone is just a word, unless colours are all that is asked for. "red in hex" and "red at
/// 50%" are colours.
bool stands_for_color(const ParserContext& context, std::uint32_t name_words) {
  // In this mode the words after the name don't matter.
  if (context.config().input_mode == InputMode::Color) return true;
  const std::string_view next = context.token_source_text(name_words);
  if (is_conversion_word(next)) {
    // The word after "in" or the like must name a colour format: "coral in rgb" is a colour,
    // "coral in water" is not.
    return color_format_from_name(context.token_source_text(name_words + 1)).has_value();
  }
  // A number must follow too, so that "coral at home" stays ordinary text. Nothing is read here,
  // only looked at.
  return (next == "at" || next == "with" || context.peek_is(Symbol::At, name_words)) &&
         context.peek_as<token::Number>(name_words + 1) != nullptr;
}

// Leaves the position wherever reading stopped, even without a result, so the caller has to
// restart its attempt.
std::optional<CalcValue> read_function(ParserContext& context, std::string_view name) {
  ++context.position;
  const auto* function = std::ranges::find(kFunctions, name, &ColorFunction::word);
  if (function != std::end(kFunctions)) return function->read(context);
  const auto* property = std::ranges::find(kProperties, name, &ColorProperty::word);
  // Some properties are also colour names. The required "of" separates "red of orange", which asks
  // for a channel, from "red at 50%", which is a colour.
  if (property == std::end(kProperties) || !context.eat_word("of")) return std::nullopt;
  return read_property(context, *property);
}

}  // namespace

Reading<Color> parse_color_alpha_suffix(ParserContext& context, const Color& color) {
  Attempt attempt(context);
  // "with 50%" alone says nothing of the opacity; "at 50%" does.
  const bool needs_word = context.eat_word("with");
  // Returning without keep gives back an eaten "with", which may be the separator of a mixture.
  if (!needs_word && !eat_at_sign(context)) return not_mine;
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  double opacity = number->value.to_double();
  ++context.position;
  if (eat_percent_word(context)) opacity /= 100;
  const bool has_word = context.eat_word("opacity") || context.eat_word("alpha");
  // Without a percent sign the number is a fraction, so "at 0.5" and "at 50%" agree, while "at 50"
  // is over 1 and is no opacity.
  if ((needs_word && !has_word) || opacity > 1) return not_mine;
  Color result = color;
  // The new opacity replaces the one that the colour had; the two are not multiplied.
  result.alpha = opacity;
  return attempt.keep(result);
}

// Tries the word as a function or property first, and only then as the beginning of a colour name.
// The position has moved on return only if there is a value.
Reading<CalcValue> evaluate_color_function(ParserContext& context, std::string_view name) {
  Attempt attempt(context);
  if (auto value = read_function(context, name)) {
    ++context.operation_count;
    return attempt.keep(std::move(value));
  }
  // Back to the word itself, which read_function has stepped over: in "red in hex" it is the
  // colour.
  attempt.restart();
  const auto color = peek_color_name(context, kMaxNameWords);
  if (!color || !stands_for_color(context, color->words)) return not_mine;
  // Only the name is taken. What stands_for_color saw behind it stays unread, so "light slate gray
  // @ 0.5" gives the opaque colour here.
  return attempt.keep(take_color_name(context, *color));
}

}  // namespace calculator
