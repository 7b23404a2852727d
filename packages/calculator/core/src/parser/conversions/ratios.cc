// Questions about two numbers that are asked with "to": "3 to 4 is what percent", "5 to 8", "2 to
// the 3rd".

#include "parser/amounts.h"
#include "parser/conversions/readings.h"

namespace calculator {
namespace {

/// From the first amount to the second.
CalcResult change_between(const Amounts& amounts) {
  // "3 to 4" is (4 - 3) / 3, about 33.3 %: the first amount is the base, so it goes in second.
  return percentage_between(amounts.second, amounts.first, "on");
}
CalcResult multiple_between(const Amounts& amounts) {
  // "3 to 4" is 4 / 3, about 1.33 times.
  return multiplier_between(amounts.second, amounts.first, "of");
}

bool eat_multiple(ParserContext& context) {
  return context.eat_any_word({"multiplier", "multiple"});
}

// Borrows both values, so it must not outlive the call that `to_ratio` makes with its left operand
// and its local `other`.
struct Ends {
  const CalcValue& from;
  const CalcValue& to;
};

/// "3 to 4 is what percent", "3 to 4 is what multiple".
Reading<CalcValue> ask_for_change(ParserContext& context, const Ends& ends) {
  Attempt attempt(context);
  if (!context.eat_words({"is", "what"})) return not_mine;
  const bool percent = eat_percent_word(context);
  if (!percent && !eat_multiple(context)) return not_mine;
  // The phrase is settled here, before the amounts are compared. A failed comparison is then
  // reported as an error and no other question is tried.
  attempt.keep();
  const Amounts amounts =
      TRY(compare_amounts(context, ends.from, ends.to, percent ? "%" : "multiplier"));
  return percent ? change_between(amounts) : multiple_between(amounts);
}

/// "3 to 4 as a percentage", "3 to 4 as multiple".
Reading<CalcValue> express_change(ParserContext& context, const Ends& ends) {
  Attempt attempt(context);
  if (!context.eat_word("as")) return not_mine;
  context.eat_word("a");
  const bool percent = eat_percent_word(context);
  // "3 to 4 as 6 to what" also gets this far. Returning without `keep` leaves its "as" to
  // `complete_proportion`.
  if (!percent && !eat_multiple(context)) return not_mine;
  attempt.keep();
  const Amounts amounts = TRY(compare_amounts(context, ends.from, ends.to, "change"));
  return percent ? change_between(amounts) : multiple_between(amounts);
}

/// "3 to 4 is what to 12" is 9, "3 to 4 as 6 to what" is 8.
Reading<CalcValue> complete_proportion(ParserContext& context, const Ends& ends) {
  Attempt attempt(context);
  if (!context.eat_any_word({"is", "as"})) return not_mine;
  // Tells the two forms apart. With "what" in front, the known amount comes after "to"; otherwise
  // the known amount comes first and "to what" must follow it.
  bool first_missing = context.eat_word("what");
  if (first_missing) {
    context.eat_word("is");
    if (!context.eat_word("to")) return not_mine;
  }
  const std::optional<CalcValue> known = try_operand(context, kPhraseOperand);
  if (!known) return not_mine;
  if (!first_missing) {
    context.eat_word("is");
    if (!context.eat_word("to") || !context.eat_word("what")) return not_mine;
  }
  attempt.keep();
  const Amounts amounts = TRY(compare_amounts(context, ends.from, ends.to, "ratio"));
  const Decimal amount = TRY(magnitude_for(*known, "ratio"));
  // With the first missing, x / 12 = 3 / 4 gives 3 * 12 / 4 = 9. With the second missing, 6 / x =
  // 3 / 4 gives 4 * 6 / 3 = 8.
  const auto& [factor, divisor] = first_missing ? std::pair(amounts.first, amounts.second)
                                                : std::pair(amounts.second, amounts.first);
  // Multiplying first keeps 4 * 6 / 3 exact, where 4 / 3 would be cut to a finite number of digits
  // before it is multiplied.
  return Number{TRY(checked_divide(TRY(checked_multiply(factor, amount)), divisor))};
}

// Their openings overlap in "is what" and "as", so each has to give up its words when the rest
// does not fit.
constexpr Reading<CalcValue> (*kQuestions[])(ParserContext&, const Ends&) = {
    ask_for_change, express_change, complete_proportion};

}  // namespace

Reading<CalcValue> parse_power_question(ParserContext& context, const CalcValue& left) {
  // The position is still on "to", hence offset 1 here and the four tokens skipped below.
  if (!context.peek_words_are(1, {"what", "power", "is"}) &&
      !context.peek_words_are(1, {"what", "exponent", "is"})) {
    return not_mine;
  }
  context.position += 4;
  const Decimal base = TRY(magnitude_for(left, "logarithm"));
  const CalcValue power = TRY(parse_expression_bp(context, kPhraseOperand));
  ++context.operation_count;
  // "2 to what power is 8": the left value is the base, and the logarithm of 8 to base 2 is 3.
  return decimal_log_base(TRY(magnitude_for(power, "logarithm")), base);
}

Reading<CalcValue> to_logarithm(ParserContext& context, const WordOperand& operand) {
  return operand.word == "to" ? parse_power_question(context, operand.left) : not_mine;
}

bool power_follows(const ParserContext& context) {
  return context.peek_word_is(1, "the") &&
         (context.peek_words_are(2, {"power", "of"}) || context.peek_as<token::Number>(2) ||
          context.peek_is(Symbol::OpenParen, 2));
}

Reading<CalcValue> to_power(ParserContext& context, const WordOperand& operand) {
  if (operand.word != "to" || !power_follows(context)) return not_mine;
  const bool named = context.peek_word_is(2, "power");
  const auto* number = context.peek_as<token::Number>(2);
  // "to the power of" is four tokens. Otherwise just "to the" is passed, and the exponent starts
  // on the number or the parenthesis.
  context.position += named ? 4 : 2;
  ++context.operation_count;
  // The number is at offset 0 now and its ending at 1. The ending must be glued to it, as in "2 to
  // the 3rd".
  const bool ordinal = !named && context.peek(1) != nullptr && context.peek(1)->glued && number &&
                       (context.peek_word_is(1, "st") || context.peek_word_is(1, "nd") ||
                        context.peek_word_is(1, "rd") || context.peek_word_is(1, "th"));
  if (ordinal) {
    context.position += 2;
    context.eat_word("power");
  }
  // An ordinal's tokens are already passed, so the exponent comes from the number saved above;
  // other exponents are parsed from the position.
  const CalcValue exponent = TRY(ordinal ? parse_unit_after_number(context, number->value)
                                         : parse_expression_bp(context, kExponent));
  return apply_binary_operator(BinaryOperator::Power, operand.left, exponent, context.config());
}

Reading<CalcValue> to_ratio(ParserContext& context, const WordOperand& operand) {
  if (operand.word != "to" || lone_unit_after_word(context)) return not_mine;
  Attempt attempt(context);
  // The index of "to" is kept for the annotation at the end, when the position has moved on.
  const std::uint32_t word = context.position++;
  const std::optional<CalcValue> other = try_operand(context, kPhraseOperand);
  // If reading the operand changed `implicit_unit_count`, it is not taken as the second of two
  // amounts.
  if (!other || context.implicit_unit_count != attempt.start().implicit_unit_count) return not_mine;
  for (const auto question : kQuestions) {
    if (auto answer = TRY(question(context, {operand.left, *other}))) {
      ++context.operation_count;
      return attempt.keep(std::move(answer));
    }
  }
  const auto* from = operand.left_as<Number>();
  const auto* to = std::get_if<Number>(&*other);
  // With no question behind them, two numbers are a difference just at the end of the input and
  // from a whole number: "5 to 8.5" is 3.5, "5.5 to 8" is not read here.
  if (!context.at_end() || !from || !to || !from->value.is_integer()) return not_mine;
  attempt.keep();
  context.annotate_token(word, "operator", "reverseSubtractionOperator");
  ++context.operation_count;
  // The second minus the first: "5 to 8" is 3, "8 to 5" is -3.
  return Number{TRY(checked_subtract(to->value, from->value))};
}

}  // namespace calculator
