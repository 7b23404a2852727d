/*
 * Runs whole lines through the tokenizer and evaluate_color_function and compares the value that
 * comes back. The helper that reads a line also checks on every call that the position moved
 * exactly when there was a value, so each table row tests that rule as well. Colours are compared
 * as hexadecimal text with their opacity, and an empty text stands for a line that was not read as
 * a colour sentence. The tables cover new colours, properties of colours, and bare names in both
 * input modes.
 */
#include <gtest/gtest.h>

#include "color/notation.h"
#include "lexer/tokenizer.h"
#include "parser/parser.h"
#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// What the colour sentence at the start of a line stands for.
std::optional<CalcValue> read(std::string_view line, InputMode mode = InputMode::Calculator) {
  CalculatorConfig config;
  // The colour sentences are tested with detection switched on, in the tokenizer as well as in the
  // parser, since both get this config.
  config.color_detection = true;
  config.input_mode = mode;
  const Tokens tokens = tokenize(line, config).value();
  ParserContext context(tokens, config);
  auto value = evaluate_color_function(context, context.token_source_text()).value();
  // A phrase that is not a colour sentence must leave every token to the other readers.
  EXPECT_EQ(context.position == 0, !value);
  return value;
}

/// "#RRGGBBAA"
std::string read_color(std::string_view line, InputMode mode = InputMode::Calculator) {
  // Only for lines that yield a colour or nothing: std::get throws on any other kind of value.
  const std::optional<CalcValue> value = read(line, mode);
  return value ? format_color(std::get<Color>(*value), ColorNotation::HexAlpha) : "";
}

// Opacity counts in a mixture. For "#f00, #00f with 0.5 opacity" the result has (1 + 0.5) / 2 =
// 0.75, which is BF, and red has 0.5 / 0.75 of full strength, which is AA.
TEST(ColorFunctions, MakeNewColors) {
  const struct {
    std::string_view line;
    std::string_view color;
  } kCases[] = {
      {"mix red and blue", "#800080FF"},
      {"mix lime green", "#00C000FF"},
      {"mix lime green with white", "#99E699FF"},
      {"mix #f00, #00f with 0.5 opacity", "#AA0055BF"},
      {"mix red with", ""},
      {"invert white", "#000000FF"},
      {"invert complement of red", "#FF0000FF"},
      {"complementary colour of lime", "#FF00FFFF"},
      {"greyscale of red", "#808080FF"},
      {"lighten black by 20", "#333333FF"},
      {"darken white", "#E6E6E6FF"},
      {"lighten black by 150", ""},
      {"lighten black by", ""},
  };
  for (const auto& [line, color] : kCases) EXPECT_EQ(read_color(line), color) << line;
}

// Rounding shows in the lightness of dark red, #8B0000: 139 / 255 / 2 = 0.27254..., kept as
// 0.2725.
TEST(ColorFunctions, TellWhatAColorIsLike) {
  const struct {
    std::string_view line;
    CalcValue value;
  } kCases[] = {
      {"hue of cyan", Quantity{180, {"degrees"_unit}}},
      {"saturation of gray", Percentage{0}},
      {"lightness of dark red", Percentage{0.2725_dec}},
      {"Red of orange", Number{255}},
      {"opacity of transparent", Percentage{0}},
      {"luminance of white", Number{1}},
      {"contrast ratio between black and white", RawString{"21:1 AAA"}},
  };
  for (const auto& [line, value] : kCases) EXPECT_EQ(read(line), value) << line;
}

TEST(ColorFunctions, NamesAreColorsWhereColorsAreExpected) {
  EXPECT_EQ(read_color("coral"), "");
  EXPECT_EQ(read_color("coral", InputMode::Color), "#FF7F50FF");
  EXPECT_EQ(read_color("coral in rgb"), "#FF7F50FF");
  EXPECT_EQ(read_color("coral in water"), "");
  EXPECT_EQ(read_color("light slate gray @ 0.5"), "#778899FF");
  EXPECT_EQ(read_color("coral at home"), "");
}

}  // namespace
}  // namespace calculator
