// Small steps over tokens that many readers share.
#include <algorithm>

#include "parser/parser.h"

namespace calculator {

bool eat_at_sign(ParserContext& context) {
  if (!context.peek_at_sign()) return false;
  ++context.position;
  return true;
}

void skip_article_the(ParserContext& context, std::span<const std::string_view> before) {
  if (!context.peek_word_is(0, "the") ||
      std::ranges::find(before, context.token_source_text(1)) == before.end()) {
    return;
  }
  context.annotate_token(context.position++, "wordComment");
}

bool operand_follows(const ParserContext& context) {
  const Token* token = context.peek();
  return token != nullptr && !token->glued &&
         (token->as<token::Number>() != nullptr || token->as<BasedInteger>() != nullptr ||
          token->as<token::CurrencyCode>() != nullptr || token->is(Symbol::OpenParen));
}

Result<void> expect_close_bracket(ParserContext& context) {
  if (!context.eat(Symbol::CloseParen)) return error_unrecognized("expected token");
  return {};
}

bool bracket_has_comma(const ParserContext& context, std::uint32_t offset) {
  if (!context.peek_is(Symbol::OpenParen, offset)) return false;
  int depth = 0;
  while (const Token* token = context.peek(++offset)) {
    if (token->is(Symbol::OpenParen)) ++depth;
    if (token->is(Symbol::CloseParen) && depth-- == 0) return false;
    if (token->is(Symbol::Comma) && depth == 0) return true;
  }
  return false;
}

bool parse_milliseconds_word(ParserContext& context) {
  return context.eat_any_word({"ms", "millis", "milliseconds"});
}

std::optional<AggregateWord> longest_aggregate_word(const ParserContext& context) {
  constexpr std::uint32_t kMostWords = 3;
  const WordRun words = context.lower_words_ahead(kMostWords);
  for (std::uint32_t count = words.count(); count > 0; --count) {
    if (const auto aggregate = aggregate_kind_from_word(words.first(count))) {
      return AggregateWord{*aggregate, count};
    }
  }
  return std::nullopt;
}

CalcResult numeric_date_parts_arithmetic(const NumericDateParts& parts) {
  const auto apply = parts.separator == '-'   ? checked_subtract
                     : parts.separator == '/' ? checked_divide
                                              : nullptr;
  if (apply == nullptr) return error_no_value();
  const Decimal result = TRY(apply(TRY(apply(parts.first, parts.second)), parts.third));
  return Number{result};
}

std::optional<int> decimal_part_as_minutes(const Decimal& value) {
  const Result<Decimal> minutes = checked_multiply(value.fraction(), 100);
  if (!minutes || !minutes->is_integer() || *minutes < 0 || *minutes >= 60) return std::nullopt;
  return static_cast<int>(minutes->to_int128());
}

}  // namespace calculator
