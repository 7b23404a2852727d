// The tokens of a line together with its text, for readers that look for phrases among them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "lexer/token.h"
#include "text/character_index.h"

namespace calculator {

/// Whether a phrase can end before a token.
enum class Border : std::uint8_t {
  None,
  Soft,  // it may as well go on: "Trinidad and Tobago"
  Hard,
};
constexpr Border soft_border_if(bool ends) { return ends ? Border::Soft : Border::None; }

class LineTokens {
 public:
  /// Line and tokens must outlive this.
  LineTokens(std::string_view line, const Tokens& tokens) : line_(line), tokens_(&tokens) {}

  std::size_t size() const { return tokens_->size(); }
  const Token& operator[](std::size_t index) const { return (*tokens_)[index]; }

  /// The line from one token to the end of another.
  std::string_view text(std::size_t first, std::size_t last) const {
    return line_.slice((*tokens_)[first].start, (*tokens_)[last].end);
  }

  /// Null for tokens that are no words, and past the end.
  const token::Word* word(std::size_t index) const {
    return index < size() ? (*tokens_)[index].as<token::Word>() : nullptr;
  }
  bool is_word(std::size_t index, std::initializer_list<std::string_view> texts) const;
  bool is(std::size_t index, Symbol symbol) const {
    return index < size() && (*tokens_)[index].is(symbol);
  }
  bool is_glued_word(std::size_t index) const {
    return word(index) != nullptr && (*tokens_)[index].glued;
  }
  /// "Winston-Salem"
  bool is_hyphen(std::size_t index) const;
  /// A sign of arithmetic or of a comparison, but "-", which may be a hyphen, and no bracket.
  bool is_operator_sign(std::size_t index) const;
  /// For each token the next word from it on that is accepted, or the end.
  std::vector<std::size_t> next_words(bool (*accepts)(std::string_view word)) const;

 private:
  CharacterIndex line_;
  const Tokens* tokens_;
};

}  // namespace calculator
