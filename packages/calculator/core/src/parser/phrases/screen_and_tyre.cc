// "ppi of 27 in @ 2560 x 1440", "speed of 26 in tyre at 300 rpm".
#include <cmath>

#include "parser/phrases/sentence.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// "in" after a plain number is inches here, also where it would begin a conversion.
CalcResult parse_length(ParserContext& context) {
  // Stops at the binding power of a rate operand, so that the "@" or "at" after the length is left
  // for the caller.
  CalcValue value = TRY(parse_expression_bp(context, kRateOperand));
  const auto* word = context.peek_as<token::Word>();
  // Only a bare number takes "in" as its unit. A value that already has one, as in "27 inches", is
  // returned as it is.
  if (!std::holds_alternative<Number>(value) || word == nullptr || word->text != "in") return value;
  context.annotate_token(context.position++, "unit");
  return attach_unit_by_name(context, std::move(value), "inches"_unit);
}

/// "2560 x 1440": the pixels along the diagonal.
Result<double> parse_resolution(ParserContext& context) {
  // Looks at three tokens, number, "x" and number, before it moves, so a mismatch leaves the
  // position alone.
  const auto* width = context.peek_as<token::Number>();
  const auto* height = context.peek_as<token::Number>(2);
  if (!width || !height || !context.peek_word_is(1, "x")) return error_unrecognized("ppi");
  context.position += 3;
  const double w = width->value.to_double(), h = height->value.to_double();
  // For 2560 x 1440 this is the root of 8627200, about 2937.2 pixels.
  return std::sqrt(w * w + h * h);
}

RuleOutcome pixel_density(ParserContext& context) {
  ++context.operation_count;
  const CalcValue diagonal = TRY(parse_length(context));
  context.eat_any_word({"screen", "device", "display"});
  TRY(expect_at_sign(context, "ppi"));
  const double pixels = TRY(parse_resolution(context));
  // The diagonal may be written in another unit of length, so it is converted before the division.
  const CalcValue length =
      TRY(convert_to_unit(diagonal, {"inches"_unit}, context.config().conversion_settings()));
  const Decimal inches = TRY(magnitude_for(length, "ppi"));
  // Checked by hand because the division below is done in doubles, which would give infinity and
  // no error.
  if (inches.is_zero()) return error_division_by_zero();
  // About 2937.2 pixels on 27 inches give 108.8 ppi.
  return Quantity{TRY(decimal_from_f64(pixels / inches.to_double())), {"ppi"_unit}};
}

/// Whether a tyre is spoken of before "at": other things have a speed too.
bool is_about_tyre(const ParserContext& context) {
  // Only looks ahead and moves nothing. The first "at" or "@" ends the search, so a tyre named
  // after it doesn't count.
  for (std::uint32_t offset = 0; context.peek(offset) != nullptr; ++offset) {
    if (context.peek_word_is(offset, "tyre") || context.peek_word_is(offset, "tire")) return true;
    if (context.peek_is(Symbol::At, offset) || context.peek_word_is(offset, "at")) return false;
  }
  return false;
}

/// On the road: the radius times the angle that it turns in a second.
Result<Quantity> rolling_speed(const Quantity& diameter, const Quantity& rotation) {
  const Unit& length = unit_at(diameter.unit.row);
  const Unit& turns = unit_at(rotation.unit.row);
  // The order matters: the length has to come first and the rotation second.
  if (length.type != UnitType::Length || turns.type != UnitType::AngularVelocity) {
    return error_incompatible_units();
  }
  const Decimal meters = TRY(checked_multiply(diameter.value, length.base_value));
  const Decimal radius = TRY(checked_divide(meters, 2));
  // Radius times radians per second gives metres per second without a further factor. A 26 inch
  // tyre has a radius of 0.3302 m; 300 rpm are about 31.42 radians per second, which makes 10.37
  // m/s.
  const Decimal speed =
      TRY(checked_multiply(TRY(checked_multiply(radius, rotation.value)), turns.base_value));
  return Quantity{speed, {"metersPerSecond"_unit}};
}

RuleOutcome tyre_speed(ParserContext& context) {
  constexpr std::string_view kTyreSpeed = "tyre speed";
  // Has to come before anything is read: not_mine leaves the line to others, while each failure
  // below is an error that ends the search.
  if (!is_about_tyre(context)) return not_mine;
  const Quantity diameter = TRY(expect_kind<Quantity>(TRY(parse_length(context)), kTyreSpeed));
  // The word may be missing here, since is_about_tyre has already found it somewhere before "at".
  context.eat_any_word({"tire", "tyre"});
  TRY(expect_at_sign(context, kTyreSpeed));
  const Quantity rotation =
      TRY(expect_kind<Quantity>(TRY(parse_expression_bp(context, kPhraseOperand)), kTyreSpeed));
  ++context.operation_count;
  return rolling_speed(diameter, rotation);
}

constexpr Sentence kSentences[] = {
    {"ppi of", pixel_density},
    {"density of", pixel_density},
    {"speed of", tyre_speed},
};

}  // namespace

RuleOutcome rule_screen_and_tyre(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
