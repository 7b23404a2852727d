// "is prime 97", "convert 5 km into miles", "remainder of 17 divided by 5".
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

RuleOutcome ask_for_prime(ParserContext& context) {
  ++context.operation_count;
  // Reads the whole rest of the line, so "is prime 90 + 7" asks about 97.
  const CalcValue value = TRY(parse_expression_bp(context, kWholeExpression));
  return Boolean{is_prime(TRY(magnitude_for(value, "prime")))};
}

RuleOutcome convert(ParserContext& context) {
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  // The word is noted before expect_word steps over it, because the conversion clause is told
  // which one was used.
  const std::string_view word = context.token_source_text();
  TRY(expect_word(context, {"in", "to", "as", "into"}, "convert"));
  ++context.operation_count;
  return parse_conversion_clause_nested(context, value, word);
}

/// Signs may stand before both numbers; the result has that of the first.
RuleOutcome remainder(ParserContext& context) {
  constexpr std::string_view kRemainder = "remainder";
  ++context.operation_count;
  const CalcValue dividend = TRY(parse_prefix_operand(context));
  const Decimal amount = TRY(magnitude_for(dividend, kRemainder));
  TRY(expect_word(context, {"divided"}, kRemainder));
  TRY(expect_word(context, {"by"}, kRemainder));
  const CalcValue divisor = TRY(parse_prefix_operand(context));
  // Only the check counts here: a divisor without a magnitude ends in an error that names the
  // sentence.
  TRY(magnitude_for(divisor, kRemainder));
  // The divisor is brought to the unit of the dividend. For 1 km divided by 300 m the amounts are
  // 1 and 0.3, which leaves 0.1, returned as a plain number without the unit.
  const Decimal part = TRY(comparable_magnitude(dividend, divisor, context.config()));
  return Number{TRY(checked_remainder(amount, part))};
}

constexpr Sentence kSentences[] = {
    {"is prime", ask_for_prime},
    {"convert", convert},
    {"remainder of", remainder},
};

}  // namespace

RuleOutcome rule_remainder_and_primes(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
