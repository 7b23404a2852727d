// Sentences that are known by the words they begin with, and the steps that they share.
#pragma once

#include <initializer_list>
#include <span>
#include <string_view>
#include <utility>

#include "parser/parser.h"

namespace calculator {

struct Sentence {
  std::string_view opening;  // in lower case
  /// Goes on after the opening. What it doesn't take may still be one of the later sentences.
  RuleOutcome (*read)(ParserContext&);
};
/// The first sentence that begins with these words and takes what follows.
RuleOutcome read_sentence(std::span<const Sentence> sentences, ParserContext& context,
                          LookAhead words);

/// Steps over one of the words; without any the error names the sentence.
Result<void> expect_word(ParserContext& context, std::initializer_list<std::string_view> words,
                         std::string_view sentence);
Result<void> expect_at_sign(ParserContext& context, std::string_view sentence);

/// The value as one of this kind; for any other the error names the sentence.
template <class Kind>
Result<Kind> expect_kind(CalcValue value, std::string_view sentence) {
  if (Kind* result = std::get_if<Kind>(&value)) return std::move(*result);
  return error_unrecognized(sentence);
}

}  // namespace calculator
