// Signs before an operand, and the small look-ups that operators and operands share.
#include <algorithm>

#include "parser/parser.h"

namespace calculator {
namespace {

constexpr BindingPower kSignedOperand = 15;  // -2^2 is -4, -2*3 is (-2)*3

constexpr std::string_view kPhraseWords[] = {
    "a",   "an",  "and", "as",       "decrease", "discount", "drop",   "from",  "gratuity",
    "gst", "hst", "in",  "increase", "is",       "less",     "markup", "more",  "of",
    "off", "on",  "or",  "per",      "please",   "pst",      "rise",   "sales", "surcharge",
    "tax", "the", "tip", "to",       "vat",      "what"};
static_assert(std::ranges::is_sorted(kPhraseWords));

/// After "-": 10-02-2003 is no date there, but three numbers.
CalcResult negate_numeric_date(ParserContext& context, NumericDateParts parts) {
  if (parts.separator == '/' && parts.two_digit_year) return error_unrecognized("date");
  ++context.position;
  parts.first = -parts.first;
  CalcValue value = TRY(numeric_date_parts_arithmetic(parts));
  context.operation_count += 2;
  return value;
}

CalcResult parse_negated_operand(ParserContext& context) {
  if (const auto* date = context.peek_as<token::NumericDate>()) {
    return negate_numeric_date(context, date->parts);
  }
  const CalcValue value = TRY(parse_expression_bp(context, kSignedOperand));
  const std::optional<Decimal> magnitude = value_magnitude(value);
  // What "-0" shows is not what was typed, so it counts as a calculation.
  if (magnitude && magnitude->is_zero()) ++context.operation_count;
  return negate(value);
}

/// Some locales write the sign first: %25.
bool percent_sign_leads(const ParserContext& context) {
  const auto& presentation = context.config().locale.presentation_override;
  return presentation && presentation->percent_prefix.contains('%');
}

CalcResult parse_leading_percent(ParserContext& context) {
  const CalcValue value = TRY(parse_expression_bp(context, kSignedOperand));
  const std::optional<Decimal> magnitude = value_magnitude(value);
  if (!magnitude) return error_unrecognized("percentage");
  return Percentage{TRY(checked_divide(*magnitude, 100))};
}

}  // namespace

CalcResult parse_prefix_operand(ParserContext& context) {
  if (context.at_end()) return error_unrecognized("end of input");
  if (context.eat_word("minus")) {
    return negate(TRY(parse_expression_bp(context, kSignedOperand)));
  }
  if (context.eat(Symbol::Plus)) return parse_expression_bp(context, kSignedOperand);
  if (context.eat(Symbol::Minus)) return parse_negated_operand(context);
  if (percent_sign_leads(context) && context.eat(Symbol::Percent)) {
    return parse_leading_percent(context);
  }
  return parse_primary(context);
}

Reading<Color> parse_color_alpha_suffix(ParserContext& context, const Color& color) {
  Attempt attempt(context);
  // "with 50%" alone says nothing of the opacity; "at 50%" does.
  const bool needs_word = context.eat_word("with");
  if (!needs_word && !eat_at_sign(context)) return not_mine;
  const auto* number = context.peek_as<token::Number>();
  if (number == nullptr) return not_mine;
  double opacity = number->value.to_double();
  ++context.position;
  if (peek_percent_word(context, 0)) {
    ++context.position;
    opacity /= 100;
  }
  const bool has_word = context.eat_word("opacity") || context.eat_word("alpha");
  if ((needs_word && !has_word) || opacity > 1) return not_mine;
  Color result = color;
  result.alpha = opacity;
  return attempt.keep(result);
}

std::optional<BinaryOperator> operator_word_at(const ParserContext& context, std::uint32_t offset) {
  const std::string_view first = context.token_source_text(offset);
  const std::string_view second = context.token_source_text(offset + 1);
  if (first == "multiplied" && second == "by") return BinaryOperator::Multiply;
  if (first == "divided" && second == "by") return BinaryOperator::Divide;
  if (first == "raised" && second == "to") return BinaryOperator::Power;
  return std::nullopt;
}

bool is_phrase_word(std::string_view lower_case_word) {
  return std::ranges::binary_search(kPhraseWords, lower_case_word);
}

std::optional<UnitRow> unit_at_position(ParserContext& context) {
  for (const std::uint32_t words : {2, 1}) {
    if (const auto unit = context.unit_word_at(words)) {
      context.position += words;
      return unit;
    }
  }
  return std::nullopt;
}

bool unit_follows(const ParserContext& context, std::uint32_t fewest, std::uint32_t most) {
  const WordRun words = context.words_ahead(most);
  for (std::uint32_t count = fewest; count <= words.count(); ++count) {
    if (find_unit(words.first(count), context.measurement_system())) return true;
  }
  return false;
}

CalcResult quantity_of_unit(ParserContext& context, UnitRow unit) {
  const Quantity one{1, {unit}};
  if (!context.eat(Symbol::Power)) return one;
  const CalcValue exponent = TRY(parse_expression_bp(context, 16));
  return apply_binary_operator(BinaryOperator::Power, one, exponent, context.config());
}

void annotate_converter_word(ParserContext& context, std::uint32_t token, std::string_view word) {
  if (word == "in") context.annotate_token(token, "converterSymbol", "converterSymbolIn");
  if (word == "to") context.annotate_token(token, "converterSymbol", "converterSymbolTo");
  if (word == "as") context.annotate_token(token, "converterSymbol", "converterSymbolAs");
}

}  // namespace calculator
