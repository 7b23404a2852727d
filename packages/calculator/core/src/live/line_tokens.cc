/*
 * Answers questions about the tokens of a line by index. The checks build on word() and is(),
 * which give null or false past the end, so callers may look ahead without testing the size.
 */
#include "live/line_tokens.h"

#include <algorithm>

#include "lexer/place_at.h"
#include "text/words.h"

namespace calculator {

bool LineTokens::is_word(std::size_t index, std::initializer_list<std::string_view> texts) const {
  const token::Word* found = word(index);
  return found != nullptr && is_one_of(found->text, texts);
}

bool LineTokens::is_hyphen(std::size_t index) const {
  // At index 0 the subtraction wraps round to the largest number, which word() treats as past the
  // end.
  return is(index, Symbol::Minus) && joins_name(*tokens_, index) && word(index - 1) != nullptr;
}

bool LineTokens::is_operator_sign(std::size_t index) const {
  constexpr Symbol kOperators[] = {
      Symbol::Plus,      Symbol::Multiply,     Symbol::Slash,      Symbol::Power,
      Symbol::Ampersand, Symbol::Pipe,         Symbol::Less,       Symbol::Greater,
      Symbol::LessEqual, Symbol::GreaterEqual, Symbol::EqualEqual, Symbol::NotEqual,
      Symbol::Equals,
  };
  return std::ranges::any_of(kOperators,
                             [this, index](Symbol symbol) { return is(index, symbol); });
}

// Filled from the back in one pass: with five tokens and accepted words at 1 and 3 the result is
// 1, 1, 3, 3, 5, where 5 means none.
std::vector<std::size_t> LineTokens::next_words(bool (*accepts)(std::string_view word)) const {
  std::vector<std::size_t> result(size());
  std::size_t next = size();
  for (std::size_t index = size(); index-- > 0;) {
    if (word(index) != nullptr && accepts(word(index)->text)) next = index;
    result[index] = next;
  }
  return result;
}

}  // namespace calculator
