// Small steps over tokens that many readers share.
#include <algorithm>

#include "parser/parser.h"

namespace calculator {

bool eat_at_sign(ParserContext& context) {
  if (!context.peek_at_sign()) return false;
  ++context.position;
  return true;
}

// Skips "the" only when the word after it is one of those in before; otherwise the article stays
// for other readers.
void skip_article_the(ParserContext& context, std::span<const std::string_view> before) {
  if (!context.peek_word_is(0, "the") ||
      std::ranges::find(before, context.token_source_text(1)) == before.end()) {
    return;
  }
  context.annotate_token(context.position++, "wordComment");
}

// Whether a new operand starts behind a space. A glued token belongs to what precedes it, and a
// plain word is not counted as an operand.
bool operand_follows(const ParserContext& context) {
  const Token* token = context.peek();
  return token != nullptr && !token->glued &&
         (token->as<token::Number>() != nullptr || token->as<BasedInteger>() != nullptr ||
          token->as<token::CurrencyCode>() != nullptr || token->is(Symbol::OpenParen));
}

bool peek_arithmetic_continuation(const ParserContext& context) {
  return context.peek_is(Symbol::Plus) || context.peek_is(Symbol::Minus) ||
         context.peek_word_is(0, "plus") || context.peek_word_is(0, "minus");
}

bool peek_multiplication(const ParserContext& context) {
  const std::string_view word = context.token_source_text();
  return context.peek_is(Symbol::Multiply) || word == "x" || word == "times" ||
         word == "multiplied";
}

Result<void> expect_close_bracket(ParserContext& context) {
  if (!context.eat(Symbol::CloseParen)) return error_unrecognized("expected token");
  return {};
}

// Looks for a comma of this bracket itself: "(1, 2)" has one, "(max(1, 2))" does not, because its
// comma is at depth 1. An offset that isn't on an opening bracket gives false.
bool bracket_has_comma(const ParserContext& context, std::uint32_t offset) {
  if (!context.peek_is(Symbol::OpenParen, offset)) return false;
  int depth = 0;
  while (const Token* token = context.peek(++offset)) {
    if (token->is(Symbol::OpenParen)) ++depth;
    // At depth 0 this closes the bracket in question; otherwise the same test lowers the depth by
    // one.
    if (token->is(Symbol::CloseParen) && depth-- == 0) return false;
    if (token->is(Symbol::Comma) && depth == 0) return true;
  }
  return false;
}

bool parse_milliseconds_word(ParserContext& context) {
  return context.eat_any_word({"ms", "millis", "milliseconds"});
}

// Counts the tokens up to the end of the line or to the bracket that closes around the position,
// which is not included: from the 2 in "(2 m) + 3" there are two. Brackets that open further on
// are counted with their contents.
std::uint32_t count_tokens_ahead(const ParserContext& context) {
  std::uint32_t count = 0;
  for (int depth = 0; context.peek(count) != nullptr; ++count) {
    if (context.peek_is(Symbol::OpenParen, count)) ++depth;
    if (context.peek_is(Symbol::CloseParen, count) && depth-- == 0) break;
  }
  return count;
}

bool word_ahead(const ParserContext& context, std::string_view word) {
  const std::uint32_t end = count_tokens_ahead(context);
  for (std::uint32_t offset = 0; offset < end; ++offset) {
    if (context.peek_word_is(offset, word)) return true;
  }
  return false;
}

// Compares exactly, so the caller has to pass the word in lower case.
bool is_conversion_word(std::string_view lower_case_word) {
  return lower_case_word == "in" || lower_case_word == "to" || lower_case_word == "as";
}

// A word other than these three gets no annotation.
void annotate_converter_word(ParserContext& context, std::uint32_t token, std::string_view word) {
  if (word == "in") context.annotate_token(token, "converterSymbol", "converterSymbolIn");
  if (word == "to") context.annotate_token(token, "converterSymbol", "converterSymbolTo");
  if (word == "as") context.annotate_token(token, "converterSymbol", "converterSymbolAs");
}

bool peek_percent_word(const ParserContext& context, std::uint32_t offset) {
  return context.peek_is(Symbol::Percent, offset) || context.peek_word_is(offset, "percent") ||
         context.peek_word_is(offset, "percentage");
}

// Consumes what peek_percent_word finds; when there is nothing, the position stays.
bool eat_percent_word(ParserContext& context) {
  if (!peek_percent_word(context, 0)) return false;
  ++context.position;
  return true;
}

}  // namespace calculator
