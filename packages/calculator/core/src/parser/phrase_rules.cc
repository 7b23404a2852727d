// The special sentences in their order, and what may follow the value of one.
#include <array>

#include "parser/parser.h"

namespace calculator {
namespace {

/// Questions that no sentence answers.
RuleOutcome refuse_question(ParserContext&, LookAhead words) {
  // Turns a "what" that is left over into an error. This has to be the last rule, as it would
  // refuse the sentences of those after it.
  if (words.empty() || words[0] != "what") return not_mine;
  return error_unrecognized("what");
}

// Tried from the top until one gives an outcome or an error, so the order matters where rules
// share an opening word. Both rule_frames and rule_difference_between take "from", and the second
// answers with an error when it can't read the rest; it must therefore come later.
constexpr RuleOutcome (*kRules[])(ParserContext&, LookAhead) = {
    rule_exchange_rate,
    rule_periods,
    rule_frames,
    rule_characters,
    rule_introductions,
    rule_relative_time,
    rule_difference_between,
    rule_daylight_of_place,
    rule_time_at_place,
    rule_what_percent,
    rule_calendar,
    rule_halfway_between,
    rule_week_and_weekday,
    rule_loan_and_investment,
    rule_time_needed,
    rule_screen_and_tyre,
    rule_geography,
    rule_numbers,
    refuse_question,
};

bool operator_follows(const ParserContext& context) {
  return peek_arithmetic_continuation(context) || peek_multiplication(context) ||
         context.peek_is(Symbol::Slash) || context.peek_word_is(0, "divided");
}

}  // namespace

Reading<CalcValue> try_phrase_rules(ParserContext& context) {
  // Every sentence begins with a word, but for "% change from 50 to 75".
  if (context.token_source_text().empty() && !context.peek_is(Symbol::Percent)) return not_mine;
  // Up to four opening words, ending at the first token without text. The count can be zero, as
  // for a leading percent sign, so a rule has to check the size before it looks at a word.
  std::array<std::string_view, 4> words;
  std::size_t count = 0;
  while (count < words.size() && !context.token_source_text(count).empty()) {
    words[count] = context.token_source_text(count);
    ++count;
  }
  for (const auto rule : kRules) {
    auto outcome = TRY(rule(context, LookAhead(words).first(count)));
    if (!outcome) continue;
    if (auto* value = std::get_if<CalcValue>(&*outcome)) return std::move(*value);
    // The rule claimed the sentence but has no value to hand on. The remaining rules are skipped
    // all the same.
    return not_mine;
  }
  return not_mine;
}

CalcResult convert_by_word(ParserContext& context, const CalcValue& value) {
  const std::string_view word = context.token_source_text();
  // The index of the conversion word is kept because parsing the target moves the position, and
  // the annotation belongs to the word.
  const std::uint32_t token = context.position++;
  CalcValue converted = TRY(parse_requested_conversion(context, value, word));
  if (!context.conversion_annotated) annotate_converter_word(context, token, word);
  ++context.operation_count;
  context.forget_date_interval();
  return converted;
}

CalcValue apply_trailing_conversions(ParserContext& context, CalcValue value) {
  while (is_conversion_word(context.token_source_text())) {
    Attempt attempt(context);
    CalcResult converted = convert_by_word(context, value);
    // A word that leads to no conversion is no error here: the attempt is dropped, and the value
    // stays as the last good conversion left it.
    if (!converted) break;
    attempt.keep();
    value = *std::move(converted);
  }
  return value;
}

CalcResult continue_after_rule_value(ParserContext& context, CalcValue value) {
  const bool sign = operator_follows(context);
  // A lone operator at the end of a line that may still go on is stepped over, and the value
  // stands as the answer so far.
  if (sign && context.is_last() && context.may_go_on()) {
    ++context.position;
    return value;
  }
  // The prefix also lets "rounded" through.
  if (!sign && !context.token_source_text().starts_with("round")) return value;
  context.edit_notes().expression = note::Plain{};
  return continue_expression(context, std::move(value), kWholeExpression);
}

}  // namespace calculator
