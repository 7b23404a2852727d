// Lists of operands: "sum of 1, 2 and 3", "max(4, 5)", "average 10 20 30".
#include "parser/parser.h"

namespace calculator {
namespace {

/// "sum", "standard deviation", and the words that it takes.
struct AggregateWord {
  Aggregate aggregate;
  std::uint32_t words = 1;
};
// Tries the longest run of words first and drops one word at a time, so a name of several words
// wins over a shorter one that it starts with. Only looks ahead: the caller moves the position by
// `words`.
std::optional<AggregateWord> longest_aggregate_word(const ParserContext& context) {
  const WordRun words =
      context.lower_words_ahead(aggregate_name_max_words(context.token_source_text()));
  for (std::uint32_t count = words.count(); count > 0; --count) {
    if (const auto aggregate = aggregate_kind_from_word(words.first(count))) {
      return AggregateWord{*aggregate, count};
    }
  }
  return std::nullopt;
}

// With these a single value is a complete list. For the others parse_aggregate turns one operand
// down.
bool takes_one_operand(Aggregate aggregate) {
  return aggregate == Aggregate::Min || aggregate == Aggregate::Max ||
         aggregate == Aggregate::Count || aggregate == Aggregate::Lesser ||
         aggregate == Aggregate::Greater;
}

struct OperandList {
  std::vector<CalcValue> values;
  std::vector<std::uint32_t> and_words;  // their tokens
};

// In brackets each operand is a whole expression and "and" does not separate. Outside, operands
// stop at kTerm, and a comma, "and" or nothing at all may stand between them, as in "10 20 30".
// After a separator an operand must follow, or the parse fails.
Result<OperandList> parse_operands(ParserContext& context, bool in_brackets) {
  OperandList list;
  while (true) {
    list.values.push_back(
        TRY(parse_expression_bp(context, in_brackets ? kWholeExpression : kTerm)));
    const bool comma = context.eat(Symbol::Comma);
    const bool conjunction = !in_brackets && context.eat_word("and");
    // eat_word has already moved past "and", so its token is one back.
    if (conjunction) list.and_words.push_back(context.position - 1);
    if (!comma && !conjunction && !operand_follows(context)) return list;
  }
}

}  // namespace

Reading<CalcValue> parse_aggregate(ParserContext& context) {
  const std::optional<AggregateWord> word = longest_aggregate_word(context);
  if (!word) return not_mine;
  Attempt attempt(context);
  context.position += word->words;
  if (!context.eat_word("of")) context.eat_word("between");
  const bool in_brackets = bracket_has_comma(context, 0);
  if (in_brackets) ++context.position;

  const Result<OperandList> list = parse_operands(context, in_brackets);
  // A list that fails to parse is no error here: the words are left to other readings.
  if (!list || (list->values.size() == 1 && !takes_one_operand(word->aggregate))) return not_mine;
  // From here on the phrase is an aggregate, so a missing close bracket is reported as an error.
  attempt.keep();
  if (in_brackets) TRY(expect_close_bracket(context));

  const bool compares_texts =
      word->aggregate == Aggregate::Lesser || word->aggregate == Aggregate::Greater;
  if (compares_texts && std::ranges::all_of(list->values, [](const CalcValue& value) {
        return std::holds_alternative<RawString>(value);
      })) {
    for (const std::uint32_t token : list->and_words) context.annotate_token(token, "wordComment");
  }
  // Counted only on success. Readings such as apply_of look at this count to tell a bare operand
  // from a result.
  ++context.operation_count;
  return evaluate_aggregate(word->aggregate, list->values, context.config());
}

}  // namespace calculator
