// The special sentences in their order, and what may follow the value of one.
#include <array>

#include "parser/parser.h"

namespace calculator {
namespace {

constexpr RuleOutcome (*kRules[])(ParserContext&, LookAhead) = {
    rule_exchange_rate,
    rule_frames,
    rule_timestamp_and_characters,
    rule_relative_time,
    rule_difference_between,
    rule_remainder_and_primes,
    rule_number_facts,
    rule_work_hours,
    rule_halfway_between,
    rule_loan_and_investment,
    rule_transfer_time,
    rule_screen_and_tyre,
    rule_what_random_round,
};

bool operator_follows(const ParserContext& context) {
  return context.peek_is(Symbol::Plus) || context.peek_is(Symbol::Minus) ||
         context.peek_is(Symbol::Multiply) || context.peek_is(Symbol::Slash) ||
         context.peek_word_is(0, "plus") || context.peek_word_is(0, "minus");
}

}  // namespace

Reading<CalcValue> try_phrase_rules(ParserContext& context) {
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
    return not_mine;
  }
  return not_mine;
}

CalcResult convert_by_word(ParserContext& context, const CalcValue& value) {
  const std::string_view word = context.token_source_text();
  const std::uint32_t token = context.position++;
  context.conversion_requested = true;
  context.conversion_annotated = false;
  CalcValue converted = TRY(parse_conversion_clause(context, value, word));
  if (!context.conversion_annotated) annotate_converter_word(context, token, word);
  ++context.operation_count;
  context.forget_date_interval();
  return converted;
}

CalcValue apply_trailing_conversions(ParserContext& context, CalcValue value) {
  while (is_conversion_word(context.token_source_text())) {
    Attempt attempt(context);
    CalcResult converted = convert_by_word(context, value);
    if (!converted) break;
    attempt.keep();
    value = *std::move(converted);
  }
  return value;
}

CalcResult continue_after_rule_value(ParserContext& context, CalcValue value) {
  if (!operator_follows(context)) return value;
  if (context.is_last()) {
    ++context.position;
    return value;
  }
  context.edit_notes().expression = note::Plain{};
  return continue_expression(context, std::move(value), kWholeExpression);
}

}  // namespace calculator
