// How much one value is of others: "20 as % of 80", "120 as % after adding 20", "150 as a multiple
// of 50".
#include "parser/parser.h"

namespace calculator {
namespace {

/// The next operand in the value's unit.
Result<Decimal> parse_percentage_operand(ParserContext& context, const CalcValue& value,
                                         std::string_view word) {
  const bool in_sentence = word == "with" || word == "after";
  const CalcValue operand =
      TRY(parse_expression_bp(context, in_sentence ? kPhraseOperand : kUpToConversion));
  context.conversion_annotated = true;
  // Brings the operand to the unit of the value, so 1 m as % of 50 cm compares 1 with 0.5 and
  // gives 200 %. A failed conversion is reported as an error about "%".
  const Result<Decimal> converted = convert_to_unit_of(value, operand, context.config());
  if (!converted) return error_unrecognized("%");
  return *converted;
}

/// Between the operands of "with 20, 30 and 40".
bool eat_list_separator(ParserContext& context) {
  // The comma is eaten first and "and" is tried either way, so ", and" counts as one separator.
  // Testing `comma` first in the `||` would leave that "and" behind.
  const bool comma = context.eat(Symbol::Comma);
  return context.eat_word("and") || comma;
}

}  // namespace

CalcResult apply_chained_percentages(ParserContext& context, const CalcValue& value,
                                     std::string_view word) {
  const std::optional<Decimal> magnitude = value_magnitude(value);
  if (!magnitude) return error_unrecognized("%");
  if (word == "with") {
    // The value is part of the total: 50 with 20 and 30 is 50 / (50 + 20 + 30) = 50 %.
    Decimal total = *magnitude;
    do {
      total = TRY(checked_add(total, TRY(parse_percentage_operand(context, value, word))));
    } while (eat_list_separator(context));
    return Percentage{TRY(checked_divide(*magnitude, total))};
  }
  if (word == "after") context.eat_word("adding");
  const Decimal other = TRY(parse_percentage_operand(context, value, word));
  if (word != "after") return percentage_between(*magnitude, other, word);
  // The value already contains what was added: for 120 after adding 20 it is 20 / (120 - 20) = 20
  // %.
  return Percentage{TRY(checked_divide(other, TRY(checked_subtract(*magnitude, other))))};
}

CalcResult percentage_between(const Decimal& a, const Decimal& b, std::string_view word) {
  // `b` is the base in each case: 120 on 100 is 20 %, 80 off 100 is 20 %, and with another word 20
  // to 80 is 25 %.
  if (word == "on") return Percentage{TRY(checked_divide(TRY(checked_subtract(a, b)), b))};
  if (word == "off") return Percentage{TRY(checked_divide(TRY(checked_subtract(b, a)), b))};
  return Percentage{TRY(checked_divide(a, b))};
}

CalcResult parse_multiple(ParserContext& context, const CalcValue& value) {
  const std::optional<Decimal> magnitude = value_magnitude(value);
  const std::string_view word = context.token_source_text();
  // Without something to compare with, the value's own magnitude becomes the multiplier.
  if (word != "of" && word != "on" && word != "off") {
    if (!magnitude) return error_unrecognized("multiplier");
    return Multiplier{*magnitude};
  }
  ++context.position;
  const CalcValue other = TRY(parse_expression_bp(context, kUpToConversion));
  context.conversion_annotated = true;
  if (!magnitude || !value_magnitude(other)) return error_unrecognized("multiplier");
  return multiplier_between(*magnitude, TRY(comparable_magnitude(value, other, context.config())),
                            word);
}

CalcResult multiplier_between(const Decimal& a, const Decimal& b, std::string_view word) {
  const Decimal ratio = TRY(checked_divide(a, b));
  // The ratio less the whole: 150 on 100 is 0.5. "off" turns it round, so 80 off 100 is 0.2.
  if (word == "on") return Multiplier{TRY(checked_subtract(ratio, 1))};
  if (word == "off") return Multiplier{TRY(checked_subtract(1, ratio))};
  return Multiplier{ratio};
}

}  // namespace calculator
