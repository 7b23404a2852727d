// Signs before an operand: "-5", "minus 3", "%25".
#include "parser/parser.h"

namespace calculator {
namespace {

constexpr BindingPower kSignedOperand = 15;  // -2^2 is -4, -2*3 is (-2)*3

/// After "-": 10-02-2003 is no date there, but three numbers.
CalcResult negate_numeric_date(ParserContext& context, const NumericDateParts& parts) {
  // With slashes and a short year, as in -10/2/03, neither a date nor a division is assumed.
  if (parts.separator == '/' && parts.two_digit_year) return error_unrecognized("date");
  // The separator becomes the operator between the three numbers; with any other, such as a dot,
  // there is no value.
  const auto apply = parts.separator == '-'   ? checked_subtract
                     : parts.separator == '/' ? checked_divide
                                              : nullptr;
  if (apply == nullptr) return error_no_value();
  ++context.position;
  context.operation_count += 2;
  // Works from left to right with the sign on the first number only: -10-02-2003 is (-10 - 2) -
  // 2003, which is -2015. That makes the two operations counted above.
  return Number{TRY(apply(TRY(apply(-parts.first, parts.second)), parts.third))};
}

CalcResult parse_negated_operand(ParserContext& context) {
  // Has to come before the operand is parsed, where the token would be read as a date.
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
  // Without an override in the locale, a leading percent sign isn't accepted.
  const auto& presentation = context.config().locale.presentation_override;
  return presentation && presentation->percent_prefix.contains('%');
}

CalcResult parse_leading_percent(ParserContext& context) {
  // Binds like a minus sign, so "%25 * 2" takes only the 25.
  const CalcValue value = TRY(parse_expression_bp(context, kSignedOperand));
  const std::optional<Decimal> magnitude = value_magnitude(value);
  if (!magnitude) return error_unrecognized("percentage");
  // Percentages are stored as fractions: %25 becomes 0.25.
  return Percentage{TRY(checked_divide(*magnitude, 100))};
}

}  // namespace

CalcResult parse_prefix_operand(ParserContext& context) {
  if (context.at_end()) return error_unrecognized("end of input");
  if (context.eat_word("minus")) {
    // The word doesn't go through parse_negated_operand, so it neither splits a numeric date nor
    // counts a zero as a calculation.
    return negate(TRY(parse_expression_bp(context, kSignedOperand)));
  }
  if (context.eat(Symbol::Plus)) return parse_expression_bp(context, kSignedOperand);
  if (context.eat(Symbol::Minus)) return parse_negated_operand(context);
  // Where the locale doesn't write the sign first, the token is left for parse_primary to judge.
  if (context.peek_is(Symbol::Percent) && percent_sign_leads(context)) {
    ++context.position;
    return parse_leading_percent(context);
  }
  return parse_primary(context);
}

}  // namespace calculator
