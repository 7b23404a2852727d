// Words that only introduce what is asked: "if 20% is 50 what is 100%", "take 5 + 3", "convert 5 km
// into miles".
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

/// "if 20% is 50 what is 100%".
RuleOutcome if_value_is(ParserContext& context) {
  CalcValue value = TRY(parse_prefix_operand(context));
  if (context.eat(Symbol::Percent)) value = TRY(percent_of_value(value));
  // "is" is looked at but not eaten, because parse_percentage_phrase reads on from that word with
  // the value in front of it.
  if (!context.peek_word_is(0, "is")) return error_unrecognized("if");
  auto answer = TRY(parse_percentage_phrase(context, value));
  if (!answer) return Stop{};
  return *std::move(answer);
}

RuleOutcome take_expression(ParserContext& context) {
  ++context.operation_count;
  return parse_expression_bp(context, kWholeExpression);
}

// Unlike take_expression, this reads a single prefix operand, so an operator after it is left
// unread here.
RuleOutcome take_operand(ParserContext& context) {
  ++context.operation_count;
  return parse_prefix_operand(context);
}

RuleOutcome convert(ParserContext& context) {
  const CalcValue value = TRY(parse_expression_bp(context, kPhraseOperand));
  // The connecting word has to be saved before expect_word moves past it, since
  // parse_requested_conversion is told which of the four was written.
  const std::string_view word = context.token_source_text();
  TRY(expect_word(context, {"in", "to", "as", "into"}, "convert"));
  ++context.operation_count;
  return parse_requested_conversion(context, value, word);
}

constexpr Sentence kSentences[] = {
    {"if", if_value_is},
    {"take", take_expression},
    {"parse", take_operand},
    {"convert", convert},
};

}  // namespace

// The handlers in the table start reading behind their introducing word.
RuleOutcome rule_introductions(ParserContext& context, LookAhead words) {
  return read_sentence(kSentences, context, words);
}

}  // namespace calculator
