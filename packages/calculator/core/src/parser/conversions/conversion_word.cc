// "in", "to" and "as" in the operator loop: what they mean for the value before them.
#include "color/notation.h"
#include "parser/conversions/readings.h"
#include "units/convert_value.h"

namespace calculator {
namespace {

/// "red in hsl", "red as hex with alpha".
Reading<CalcValue> to_color_notation(ParserContext& context, const WordOperand& operand) {
  const auto* color = operand.left_as<Color>();
  if (color == nullptr) return not_mine;
  const auto format = color_format_from_name(context.token_source_text(1));
  // Once the left side is a colour, an unknown name is an error instead of not_mine, so no later
  // reading gets to try it.
  if (!format) return error_unrecognized("color format");
  annotate_converter_word(context, context.position, operand.word);
  context.annotate_token(context.position + 1, "typeName");
  // Steps over the converter word and the format name. This has to happen before eat_words below,
  // which looks for "with alpha" right behind the name.
  context.position += 2;
  ++context.operation_count;
  context.conversion_requested = true;
  if (format == ColorFormat::Hex && context.eat_words({"with", "alpha"})) {
    return RawString{format_color(*color, ColorNotation::HexAlpha)};
  }
  return RawString{format_color_as(*color, *format)};
}

/// "per", or "perkm" written as one word.
bool is_per_unit_word(std::string_view word, MeasurementSystem system) {
  constexpr std::string_view kPer = "per";
  // "perkm" leaves "km" for the lookup, while "per" alone passes without one. starts_with comes
  // first, so the substr stays within the word.
  return word.starts_with(kPer) &&
         (word == kPer || find_unit(word.substr(kPer.size()), system).has_value());
}

/// "60 km/h as per minute".
Reading<CalcValue> to_other_rate(ParserContext& context, const WordOperand& operand) {
  if (operand.word != "as" ||
      (!context.peek_is(Symbol::Slash, 1) &&
       !is_per_unit_word(context.token_source_text(1), context.measurement_system()))) {
    return not_mine;
  }
  // No Attempt is needed here: the checks above ran before the position moved, and a failure from
  // now on is an error, not a pass to the next reading.
  ++context.position;
  const std::optional<UnitRow> unit = per_unit_suffix(context);
  if (!unit) return error_unrecognized("rate");
  ++context.operation_count;
  return expand_rate_unit(operand.left, *unit);
}

/// "cups in a gallon" and "minutes in hour" count; "hour in minutes" is no part of an hour, but a
/// conversion.
Reading<CalcValue> to_count_of_units(ParserContext& context, const WordOperand& operand) {
  const auto* unit = operand.left_as<Quantity>();
  // An operation counted earlier rules this reading out, as does a left side for which no implicit
  // unit was counted.
  if (operand.word != "in" || unit == nullptr || context.implicit_unit_count == 0 ||
      context.operation_count != 0) {
    return not_mine;
  }
  Attempt attempt(context);
  ++context.position;
  const bool one = context.eat_any_word({"a", "an"});
  const std::optional<CalcValue> whole = try_operand(context, kPhraseOperand);
  if (!whole || !std::holds_alternative<Quantity>(*whole)) return not_mine;
  // A failed conversion ends the search with its error. to_pace and to_clause are not tried after
  // it.
  CalcValue count =
      TRY(convert_to_unit(*whole, unit->unit, context.config().conversion_settings()));
  // The implicit count grew while the operand was read, so that operand was a unit without a
  // number. "hour in minutes" makes 1/60 of an hour, which is below 1, and falls through to
  // to_clause. "minutes in hour" makes 60 and stays. With "a" or "an" even a count below 1 stands.
  const bool bare_unit = context.implicit_unit_count != attempt.start().implicit_unit_count;
  if (bare_unit && !one && *value_magnitude(count) < 1) return not_mine;
  attempt.keep();
  ++context.operation_count;
  context.conversion_requested = true;
  return count;
}

/// "5 km in 25 min", "5 km in 25:00". A bare unit is none: "6 ft in m?", "1 km in m as number".
Reading<CalcValue> to_pace(ParserContext& context, const WordOperand& operand) {
  const auto* distance = operand.left_as<Quantity>();
  // A zero distance is refused because it becomes the divisor below.
  if (operand.word != "in" || distance == nullptr || distance->value.is_zero() ||
      unit_at(distance->unit.row).type != UnitType::Length) {
    return not_mine;
  }
  Attempt attempt(context);
  ++context.position;
  if (context.unit_word_at(1)) return not_mine;
  std::optional<CalcValue> duration = try_operand(context, kPhraseOperand);
  if (!duration) return not_mine;
  if (auto* quantity = std::get_if<Quantity>(&*duration)) *quantity = metres_as_minutes(*quantity);
  const Reading<Decimal> seconds = value_to_decimal(*duration);
  // Both an error and a value without a duration count as not_mine, so to_clause can still read
  // the words as a conversion.
  if (!seconds || !*seconds) return not_mine;
  attempt.keep();
  ++context.operation_count;
  const auto* time = std::get_if<Timespan>(&*duration);
  if (time != nullptr && time->clock) {
    return apply_binary_operator(BinaryOperator::Divide, *time, *distance, context.config());
  }
  // Seconds for one unit of the distance as written: "5 km in 25 min" is 1500 / 5 = 300 with the
  // unit km.
  return Pace{TRY(checked_divide(**seconds, distance->value)), distance->unit};
}

/// "5 km in miles", "0.5 to %", "255 as hex".
Reading<CalcValue> to_clause(ParserContext& context, const WordOperand& operand) {
  // The index of the word and the text after it are taken now, because parsing moves the position
  // and the highlighting below needs both.
  const std::uint32_t token = context.position;
  const std::string_view target = context.token_source_text(1);
  const bool pixels = target == "px" || target == "pixel" || target == "pixels";
  const auto* number = operand.left_as<Number>();
  // "2.5 to 1" rounds, but is highlighted like the difference "2 to 1".
  const bool like_difference = operand.word == "to" && number && !number->value.is_integer() &&
                               context.peek_as<token::Number>(1) && context.is_last(1);

  ++context.position;
  ++context.operation_count;
  CalcValue converted = TRY(parse_requested_conversion(context, operand.left, operand.word));
  if (like_difference) {
    context.annotate_token(token, "operator", "reverseSubtractionOperator");
  } else if (!pixels && !context.conversion_annotated) {
    annotate_converter_word(context, token, operand.word);
  }
  if (target == "dec" || target == "oct") context.annotate_token(token + 1, "wordComment");
  return converted;
}

/// The first reading that gives a value or an error decides; the last one always does.
constexpr Reading<CalcValue> (*kReadings[])(ParserContext&, const WordOperand&) = {
    to_color_notation,
    to_frame_interval,
    to_lap_interval,
    to_part_of_duration,
    to_other_rate,
    to_date_after_duration,
    to_date_in_the_past,
    to_logarithm,
    to_zone,
    to_end_of_time_range,
    to_end_of_date_range,
    to_power,
    to_ratio,
    to_count_of_units,
    to_pace,
    to_clause,
};

}  // namespace

// Expects the position on the converter word, with the unit one token further. A unit followed by
// other text gives nothing, unless "per", "&" and a word, or an opening parenthesis comes next, or
// the operand ends there.
std::optional<UnitRow> lone_unit_after_word(const ParserContext& context) {
  const bool beside_unit =
      context.peek_word_is(2, "per") ||
      (context.peek_is(Symbol::Ampersand, 2) && context.peek_as<token::Word>(3));
  const bool alone = context.is_last(1) || beside_unit || context.peek_is(Symbol::OpenParen, 2) ||
                     operand_ends_before(context, 2);
  const auto* word = alone ? context.peek_as<token::Word>(1) : nullptr;
  return word ? find_unit(word->text, context.measurement_system()) : std::nullopt;
}

// Drops the error of a failed parse and does not put the position back, so callers hold an Attempt
// around it.
std::optional<CalcValue> try_operand(ParserContext& context, BindingPower power) {
  CalcResult operand = parse_expression_bp(context, power);
  return operand ? std::optional(*std::move(operand)) : std::nullopt;
}

CalcResult parse_word_operand(ParserContext& context, const WordOperand& operand) {
  for (const auto reading : kReadings) {
    if (auto value = TRY(reading(context, operand))) return *std::move(value);
  }
  // Holds as long as the last entry of kReadings has no not_mine result. A new reading therefore
  // belongs before to_clause; after it, it would not be reached.
  std::unreachable();
}

}  // namespace calculator
