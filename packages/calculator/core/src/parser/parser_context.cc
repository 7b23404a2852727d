/*
 * Does the bookkeeping of a parse: it compares and joins the words ahead, steps past them, and
 * undoes a reading that was given up. The constructor prepares a lower-case text for each token;
 * word comparisons use these, while unit lookups join the words as written. Notes are shared
 * between the state and its checkpoints until someone writes, so going back means assigning the
 * old state and trimming the annotations, which are kept outside it.
 */
#include "parser/parser_context.h"

#include <algorithm>
#include <utility>

#include "text/ascii.h"

namespace calculator {

const ParserNotes ParserState::kNoNotes{};

ParserNotes& ParserState::edit_notes() {
  if (!notes_) {
    notes_ = std::make_shared_for_overwrite<ParserNotes>();
  } else if (notes_.use_count() > 1) {
    // Another owner, such as a checkpoint, still holds these notes. Writing in place would change
    // what restore brings back.
    notes_ = std::make_shared<ParserNotes>(*notes_);
  }
  return *notes_;
}

std::uint32_t WordRun::count() const { return static_cast<std::uint32_t>(ends_.size()); }

// Needs words <= count(). "New York City" has the ends 3, 8 and 13, so first(2) is the first 8
// characters. The view points into this run and ends with it or with the next append.
std::string_view WordRun::first(std::uint32_t words) const {
  return std::string_view(text_).substr(0, words == 0 ? 0 : ends_[words - 1]);
}

void WordRun::append(std::string_view word) {
  if (!ends_.empty()) text_ += ' ';
  text_ += word;
  ends_.push_back(static_cast<std::uint32_t>(text_.size()));
}

ParserContext::ParserContext(const Tokens& tokens, const CalculatorConfig& config)
    : tokens_(&tokens), token_count_(static_cast<std::uint32_t>(tokens.size())), config_(&config) {
  // A question mark may end any line: "tokyo time?"
  if (tokens.size() > 1 && tokens.back().is(Symbol::Question)) --token_count_;
  const auto has_text = [](const Token& token) {
    return token.as<token::Word>() != nullptr || token.as<token::ProviderRecord>() != nullptr;
  };
  if (std::ranges::none_of(tokens, has_text)) return;
  source_texts_.reserve(tokens.size());
  // Each token gets an entry, if only an empty one, so that an index here is also a token
  // position.
  for (const Token& token : tokens) {
    if (const auto* word = token.as<token::Word>()) {
      const bool has_capital = has_ascii_capital(word->text);
      if (has_capital && lowered_.empty()) lowered_.reserve(tokens.size());  // is pointed into
      source_texts_.push_back(has_capital ? lowered_.emplace_back(to_ascii_lower(word->text))
                                          : word->text);
    } else {
      const bool is_place = token.as<token::ProviderRecord>() != nullptr;
      source_texts_.push_back(is_place ? std::string_view("resolved place") : std::string_view());
    }
  }
}

bool ParserContext::peek_words_are(std::uint32_t offset,
                                   std::initializer_list<std::string_view> texts) const {
  return std::ranges::all_of(texts,
                             [&](std::string_view text) { return peek_word_is(offset++, text); });
}

bool ParserContext::eat_any_word(std::initializer_list<std::string_view> texts) {
  return std::ranges::any_of(texts, [&](std::string_view text) { return eat_word(text); });
}

// The whole sequence is checked before the position moves, so a partial match needs no undoing.
bool ParserContext::eat_words(std::initializer_list<std::string_view> texts) {
  if (!peek_words_are(0, texts)) return false;
  position += static_cast<std::uint32_t>(texts.size());
  return true;
}

std::optional<UnitRow> ParserContext::unit_word_at(std::uint32_t count) const {
  const WordRun words = words_ahead(count);
  // Fewer words than asked for must not pass as a shorter unit name.
  if (words.count() != count) return std::nullopt;
  return find_unit(words.first(count), measurement_system());
}

WordRun ParserContext::words_ahead(std::uint32_t most) const {
  WordRun words;
  while (words.count() < most) {
    const auto* word = peek_as<token::Word>(words.count());
    if (word == nullptr) break;
    words.append(word->text);
  }
  return words;
}

// Unlike words_ahead, this goes on over a place, which counts as one word though its text has two.
WordRun ParserContext::lower_words_ahead(std::uint32_t most) const {
  WordRun words;
  while (words.count() < most) {
    const std::string_view text = token_source_text(words.count());
    if (text.empty()) break;
    words.append(text);
  }
  return words;
}

WordRun ParserContext::unit_words_ahead(std::uint32_t most) const {
  return words_ahead(std::min(most, max_unit_name_words(token_source_text())));
}

void ParserContext::restore(const ParserState& checkpoint) {
  static_cast<ParserState&>(*this) = checkpoint;
  // The comparison matters: resize would otherwise pad a shorter list with blank entries.
  if (annotations_.size() > position) annotations_.resize(position);
}

void ParserContext::annotate_token(std::uint32_t token, std::string_view type,
                                   std::string_view subtype) {
  annotations_.reserve(token_count_);
  // Tokens skipped on the way get blank entries: annotating token 2 first makes three.
  if (annotations_.size() <= token) annotations_.resize(token + 1);
  annotations_[token] = {type, subtype};
}

void ParserContext::note_expression(ExpressionNote note) {
  if (!expression_noted()) edit_notes().expression = std::move(note);
}

void ParserContext::forget_expression_note() {
  function_noted.reset();
  if (notes().expression) edit_notes().expression.reset();
}

void ParserContext::forget_date_interval() {
  const auto& noted = notes().expression;
  if (noted && std::holds_alternative<note::IntervalBetweenDates>(*noted)) {
    // Plain and not an empty optional: the place stays taken, so note_expression still refuses a
    // later note.
    edit_notes().expression = note::Plain{};
  }
}

void ParserContext::record_unmatched_token() {
  if (!unmatched_tokens) return;
  const Token* token = peek();
  if (token == nullptr) return;
  if (token->as<token::Word>() == nullptr && token->as<token::Number>() == nullptr) return;
  // Several readings can fail at the same token, which is listed once.
  if (std::ranges::find(*unmatched_tokens, position) == unmatched_tokens->end()) {
    unmatched_tokens->push_back(position);
  }
}

// The answer is cached by views, so both texts must outlive the context, as literals do.
bool ParserContext::word_pair_ahead(std::string_view first, std::string_view second) const {
  for (const WordPair& pair : word_pairs_) {
    if (pair.first == first && pair.second == second) return pair.last && *pair.last >= position;
  }
  // Searches from the first token and keeps the last match, which then answers for any position:
  // with a match at token 4, position 4 gives true and 5 gives false. A pair that is nowhere is
  // remembered too.
  std::optional<std::uint32_t> last;
  for (std::uint32_t i = 0; i + 1 < tokens_->size(); ++i) {
    const auto* a = (*tokens_)[i].as<token::Word>();
    const auto* b = (*tokens_)[i + 1].as<token::Word>();
    if (a != nullptr && b != nullptr && equal_ignoring_case(a->text, first) &&
        equal_ignoring_case(b->text, second)) {
      last = i;
    }
  }
  word_pairs_.push_back({first, second, last});
  return last && *last >= position;
}

}  // namespace calculator
