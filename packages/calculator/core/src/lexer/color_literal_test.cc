/*
 * Checks how a colour is recognised at a given place in a line, judging by the result and not by
 * the parsing. Both tables go through read(), which turns the outcome into one string, so a row is
 * just an input and the text expected for it. That string does not tell a failed scan from one
 * that stopped early, so the last test calls the scanner directly to check lengths and a start in
 * mid-line.
 */
#include "lexer/color_literal.h"

#include <gtest/gtest.h>

#include "color/notation.h"
#include "text/unicode.h"

namespace calculator {
namespace {

/// The colour as "#RRGGBBAA", or nothing unless the literal takes the whole text.
std::string read(std::string_view text) {
  // Lengths count characters, not UTF-8 bytes, so the comparison needs the decoded text.
  const std::u32string characters = utf8_to_characters(text);
  const auto literal = scan_color_literal(characters, 0);
  if (!literal || literal->length != characters.size()) return "";
  return format_color(literal->color, ColorNotation::HexAlpha);
}

TEST(ColorLiteral, ReadsEveryNotation) {
  // Several rows give one hue in different units: 180deg, +.5turn and -200grad agree because
  // 400grad make a full turn. An alpha of 0.5 is 127.5 of 255 and comes out as hexadecimal 80,
  // which is 128.
  const struct {
    std::string_view text;
    std::string_view color;
  } kCases[] = {
      {"#fff", "#FFFFFFFF"},
      {"#ff00", "#FFFF0000"},
      {"#3A7bd5", "#3A7BD5FF"},
      {"#ff000080", "#FF000080"},
      {"rgb(255, 0, 0)", "#FF0000FF"},
      {"RGB(100% 0% 0%)", "#FF0000FF"},
      {"rgb(255 0% 0)", "#FF0000FF"},
      {"rgb( 255,0,0 ,0.5 )", "#FF000080"},
      {"rgb(58 123 213 / 50%)", "#3A7BD580"},
      {"hsl(180deg 100% 50%)", "#00FFFFFF"},
      {"hsl(180 100% 50%)", "#00FFFFFF"},
      {"hsla(+.5turn, 100%, 50%, 1)", "#00FFFFFF"},
      {"hsl(-200grad 100% 50%)", "#00FFFFFF"},
      {"hsb(180, 100, 50%)", "#008080FF"},
      {"hwb(120 20% 20%)", "#33CC33FF"},
      {"cmyk(0, 50%, 100, 0)", "#FF8000FF"},
      {"lab(50% 0 0)", "#777777FF"},
      {"lch(67.8% 87.6 58.7deg)", "#FF8000FF"},
      {"oklab(73.2% 0.112 0.148)", "#FF8002FF"},
      {"oklch(73.2% 0.186 53deg)", "#FF8000FF"},
      {"color(srgb 100% 0.5 0 / 50%)", "#FF800080"},
      {"color(display-p3 0 1 0)", "#00FB29FF"},
      {"UIColor(red: 1.0, green: 0.5, blue: 0, alpha: 1)", "#FF8000FF"},
      {"NSColor(red:255/255.0,GREEN:0,blue:0,alpha:.5)", "#FF000080"},
  };
  for (const auto& [text, color] : kCases) EXPECT_EQ(read(text), color) << text;
}

TEST(ColorLiteral, LeavesOtherTextAlone) {
  // Nine characters, 91 spaces and the bracket make 101: an otherwise well-formed colour that is
  // refused for its length.
  const std::string too_long = "rgb(0 0 0" + std::string(91, ' ') + ")";
  const std::string_view kTexts[] = {
      "#12345",
      "#fffg",
      "#fffé",
      "#123456789",
      "#",
      "rgb",
      "rgb (0 0 0)",
      "rgb(0 0 0",
      "rgb(256 0 0)",
      "rgb(-1 0 0)",
      "rgb(255, 0%, 0)",
      "rgb(255, 0 0)",
      "rgb(255 0 0, 0.5)",
      "rgb(255 0 0 / 50% x)",
      "rgb(0 0 0 / 1.5)",
      "rgb(5px 0 0)",
      "rgb(. 0 0)",
      "rgb(5. 0 0)",
      "rgb(1e2 0 0)",
      "rgb(inf 0 0)",
      "rgb(+-5 0 0)",
      "hsl(50% 100% 50%)",
      "hsl(50 100 50)",
      "lab(50, 0, 0)",
      "color(foo 1 0 0)",
      "UIColor(green: 1, red: 1, blue: 0, alpha: 1)",
      "UIColor(red: 2, green: 0, blue: 0, alpha: 1)",
      "UIColor(red: 0/0, green: 0, blue: 0, alpha: 1)",
      too_long,
      "sqrt(4)",
  };
  for (const std::string_view text : kTexts) EXPECT_EQ(read(text), "") << text;
}

TEST(ColorLiteral, EndsWhereTheColorEnds) {
  const auto literal = scan_color_literal(U"mix #f80 in hex", 4);
  ASSERT_TRUE(literal);
  // Counted from the start at 4, not from the beginning of the text.
  EXPECT_EQ(literal->length, 4);
  EXPECT_EQ(literal->color, (Color{1, 136 / 255.0, 0}));
  // The bracket is the tenth character; "/2" is left for whatever reads on.
  EXPECT_EQ(scan_color_literal(U"rgb(0 0 0)/2", 0)->length, 10);
}

}  // namespace
}  // namespace calculator
