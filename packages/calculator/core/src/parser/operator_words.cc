// The order in which a word after a value is tried: the first step that does not pass decides.
#include <algorithm>

#include "parser/word_rows.h"

namespace calculator {
namespace {

/// Words that stand for an infix operator.
struct InfixWord {
  std::string_view word;
  BinaryOperator op;
  BindingPower left;
  BindingPower right;
  std::string_view subtype = {};  // how the word is highlighted
};
// Plus, minus, mod, times and the power words have the same binding powers as their symbols in
// kInfixOperators. The two tables must agree, or "2 plus 3 * 4" would group differently from "2 +
// 3 * 4".
constexpr InfixWord kInfixWords[] = {
    {"or", BinaryOperator::LogicalOr, 1, 2, "logicalOrOperator"},
    {"and", BinaryOperator::LogicalAnd, 3, 4, "logicalAndOperator"},
    {"xor", BinaryOperator::BitXor, 7, 8, "bitwiseXorOperator"},
    {"plus", BinaryOperator::Add, 11, 12},
    {"minus", BinaryOperator::Subtract, 11, 12},
    {"mod", BinaryOperator::Modulo, 13, 14, "modOperator"},
    {"times", BinaryOperator::Multiply, 13, 14},
    {"power", BinaryOperator::Power, 17, 16},
    {"exponent", BinaryOperator::Power, 17, 16},
};

WordOutcome apply_infix_word(ParserContext& context, const WordOperand& operand) {
  const auto* row = std::ranges::find(kInfixWords, operand.word, &InfixWord::word);
  if (row == std::end(kInfixWords)) return WordStep::Pass;
  // Stop and not Pass: the word is known but belongs to an outer run. In "2 * 3 plus 4" the 3 is
  // read with a least power of 14, which is above 11, so the product is made first and the outer
  // run then takes the "plus".
  if (operand.min_power > row->left) return WordStep::Stop;
  // Annotated before take_operator, while the position is still that of the word.
  if (!row->subtype.empty()) context.annotate_token(context.position, "operator", row->subtype);
  take_operator(context);
  if (row->word == "times") context.note_function();
  const CalcValue right = TRY(parse_right_operand(context, operand.left, row->right));
  return apply_shared_operator(context, row->op, operand.left, right, operand.last_compared);
}

/// "5 km miles", "1.5 impfrac": a conversion without "in".
WordOutcome convert_without_word(ParserContext& context, const WordOperand& operand) {
  // A conversion applies to the whole expression read so far, so inside the right operand of a sum
  // or product the word is passed over, and the outermost run converts the result.
  if (operand.min_power > 1) return WordStep::Pass;
  if (operand.word != "impfrac") {
    const bool has_units = std::holds_alternative<Quantity>(operand.left) ||
                           std::holds_alternative<CompoundQuantity>(operand.left) ||
                           std::holds_alternative<UnitRate>(operand.left);
    if (!has_units ||
        (!unit_from_word_token(context) && !unit_follows(context, max_unit_name_words()))) {
      return WordStep::Pass;
    }
    context.edit_notes().expression = note::Plain{};
  }
  ++context.operation_count;
  return parse_conversion_clause(context, operand.left, {});
}

// "root" alone needs a number or a bracket behind it. A power word followed by "root" is accepted
// at once; without "root" it still has to be found among the functions below.
bool starts_function(const ParserContext& context, std::string_view word) {
  const bool power = word == "cube" || word == "cubed" || word == "square" || word == "squared";
  if (power && context.peek_word_is(1, "root")) return true;
  if (word == "root") {
    return context.peek_as<token::Number>(1) != nullptr || context.peek_is(Symbol::OpenParen, 1);
  }
  return lookup_math_function(word) != nullptr || lookup_inverse_trig_function(word) != nullptr ||
         parse_log_base(word).has_value();
}

/// "2 sin 30". The function call is the right operand.
WordOutcome multiply_by_function(ParserContext& context, const WordOperand& operand) {
  // A function word at the end has no argument yet, and a unit behind the word speaks against a
  // call. Both end the loop and leave the word unread.
  if (!starts_function(context, operand.word) || operand.min_power > kProduct ||
      context.is_last() || context.unit_word_at(1)) {
    return WordStep::Stop;
  }
  ++context.operation_count;
  // The position is still on the function word, so the whole call is read here. One more than
  // kProduct keeps products grouped to the left.
  const CalcValue right = TRY(parse_expression_bp(context, kProduct + 1));
  return apply_binary_operator(BinaryOperator::Multiply, operand.left, right, context.config());
}

// The order is part of the grammar. multiply_by_function answers Stop to whatever it can't use and
// never passes, so a step placed behind it would not be reached.
constexpr WordOutcome (*kSteps[])(ParserContext&, const WordOperand&) = {
    apply_zone_after_time,   apply_early_arithmetic_word, apply_money_word, apply_date_word,
    apply_percentage_filler, apply_late_arithmetic_word,  apply_infix_word, apply_late_money_word,
    convert_without_word,    multiply_by_function,
};

}  // namespace

WordTable::WordTable(std::span<const WordRow> rows) : rows_(rows) {
  // try_emplace keeps the first row of a word and ignores later ones, which gives apply its
  // starting point. The index holds pointers into the rows, so these must outlive the table and
  // stay in place.
  for (const WordRow& row : rows) first_rows_.try_emplace(row.word, &row);
}

WordOutcome WordTable::apply(ParserContext& context, const WordOperand& operand) const {
  const auto first = first_rows_.find(operand.word);
  if (first == first_rows_.end()) return WordStep::Pass;
  // Rows of one word need not be neighbours, so the search runs from the first of them to the end.
  // Their order is their priority.
  for (const WordRow& row : rows_.subspan(first->second - rows_.data())) {
    if (row.word != operand.word) continue;
    if (row.applies != nullptr && !row.applies(context, operand)) continue;
    // The first row whose condition holds decides. If it binds too weakly for this run the word is
    // left to an outer one, and later rows are not tried.
    if (operand.min_power > row.power) return WordStep::Stop;
    return row.apply(context, operand);
  }
  return WordStep::Pass;
}

// Looks at two tokens and consumes neither; a caller that accepts the operator has to step over
// both.
std::optional<BinaryOperator> operator_word_at(const ParserContext& context, std::uint32_t offset) {
  const std::string_view first = context.token_source_text(offset);
  const std::string_view second = context.token_source_text(offset + 1);
  if (first == "multiplied" && second == "by") return BinaryOperator::Multiply;
  if (first == "divided" && second == "by") return BinaryOperator::Divide;
  if (first == "raised" && second == "to") return BinaryOperator::Power;
  return std::nullopt;
}

bool is_operator_word(std::string_view word) {
  // "x" has no row in kInfixWords and is named separately. Operators of two words are not known
  // here but in operator_word_at.
  return word == "x" ||
         std::ranges::find(kInfixWords, word, &InfixWord::word) != std::end(kInfixWords);
}

WordOutcome apply_operator_word(ParserContext& context, const WordOperand& operand) {
  for (const auto step : kSteps) {
    WordOutcome outcome = step(context, operand);
    if (!passes(outcome)) return outcome;
  }
  return WordStep::Stop;
}

}  // namespace calculator
