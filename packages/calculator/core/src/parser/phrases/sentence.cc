/*
 * Compares the first words of a line with the openings in a table and hands the rest to the reader
 * of the one that fits. The reader starts right after the opening. An answer or an error ends the
 * search; with not_mine the position is put back and the next row is tried. The order of the rows
 * therefore decides between openings that begin alike.
 */
#include "parser/phrases/sentence.h"

namespace calculator {
namespace {

/// How many words the opening takes, or 0 where the line begins otherwise.
std::uint32_t match_opening(std::string_view opening, LookAhead words) {
  std::uint32_t count = 0;
  for (const std::string_view word : words) {
    if (!opening.starts_with(word)) return 0;
    opening.remove_prefix(word.size());
    ++count;
    if (opening.empty()) return count;
    // A word has to end where one of the opening ends: "con" doesn't match "convert".
    if (!opening.starts_with(' ')) return 0;
    opening.remove_prefix(1);
  }
  return 0;
}

}  // namespace

RuleOutcome read_sentence(std::span<const Sentence> sentences, ParserContext& context,
                          LookAhead words) {
  if (words.empty()) return not_mine;
  const std::uint32_t start = context.position;
  for (const Sentence& sentence : sentences) {
    if (sentence.opening.front() != words[0].front()) continue;
    const std::uint32_t taken = match_opening(sentence.opening, words);
    if (taken == 0) continue;
    context.position = start + taken;
    RuleOutcome outcome = sentence.read(context);
    if (!outcome || *outcome) return outcome;
    context.position = start;
  }
  return not_mine;
}

Result<void> expect_word(ParserContext& context, std::initializer_list<std::string_view> words,
                         std::string_view sentence) {
  if (!context.eat_any_word(words)) return error_unrecognized(sentence);
  return {};
}

Result<void> expect_at_sign(ParserContext& context, std::string_view sentence) {
  if (!eat_at_sign(context)) return error_unrecognized(sentence);
  return {};
}

}  // namespace calculator
