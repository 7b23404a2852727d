// "what % is 20 of 80", "what percent change is 50 to 75", "% increase from 50 to 75".
#include "parser/amounts.h"

namespace calculator {
namespace {

/// "50 to 75": 50 %.
CalcResult parse_change_phrase(ParserContext& context) {
  const CalcValue from = TRY(parse_expression_bp(context, kPhraseOperand));
  if (!context.eat_word("to")) return error_unrecognized("change");
  const CalcValue to = TRY(parse_expression_bp(context, kPhraseOperand));
  // Brings both amounts to a form in which they can be compared, or fails with an error that names
  // the change.
  const auto [first, second] = TRY(compare_amounts(context, from, to, "change"));
  ++context.operation_count;
  // The later amount goes first: 75 on 50 is 50%.
  return percentage_between(second, first, "on");
}

/// "what % is 20 of 80", "what percent change is 50 to 75".
Reading<CalcValue> answer_what_percent(ParserContext& context, LookAhead words) {
  if (words.empty() || words[0] != "what" || !peek_percent_word(context, 1)) return not_mine;
  // Steps over "what" and the percent word. From here on a miss is an error, as no other reading
  // is tried.
  context.position += 2;
  if (context.eat_word("change")) {
    context.eat_word("is");
    return TRY(parse_change_phrase(context));
  }
  if (!context.eat_word("is")) return error_unrecognized("%");
  const CalcValue part = TRY(parse_expression_bp(context, kPhraseOperand));
  // The word is only looked at here, because it is passed on below to tell "of" from "with".
  const std::string_view word = context.token_source_text();
  if (word != "with" && word != "of") return error_unrecognized("%");
  ++context.position;
  ++context.operation_count;
  // For "20 of 80" the part is 20 and the rest of the line is read here, which gives 25%.
  return TRY(apply_chained_percentages(context, part, word));
}

/// "% change from 50 to 75".
Reading<CalcValue> tell_percentage_change(ParserContext& context) {
  Attempt attempt(context);
  // Each eat moves on before the next word is checked, so a later miss needs the attempt to put
  // all of them back. The three words are treated alike: only the amounts decide the direction.
  if (!context.eat(Symbol::Percent) || !context.eat_any_word({"change", "increase", "decrease"}) ||
      !context.eat_word("from")) {
    return not_mine;
  }
  attempt.keep();
  return TRY(parse_change_phrase(context));
}

}  // namespace

RuleOutcome rule_what_percent(ParserContext& context, LookAhead words) {
  // Goes by "what" as the first word, while the other reading needs a leading percent sign, so the
  // two never compete.
  if (auto value = TRY(answer_what_percent(context, words))) return *std::move(value);
  return tell_percentage_change(context);
}

}  // namespace calculator
