// The state of one parse: the tokens, the position, and the notes about what was read.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <absl/container/inlined_vector.h>

#include "context/calculator_config.h"
#include "lexer/token.h"
#include "parser/notes.h"

namespace calculator {

/// The part of the state that goes back when a reading is given up. Dozens are copied for each
/// operand, so the notes, which few lines have, are shared until someone writes.
class ParserState {
 public:
  std::uint32_t position = 0;  // of the next token; may equal the token count
  /// Raised by every operator, conversion, function and phrase that is applied. Zero means that the
  /// line is a lone literal, and results depend on it.
  std::uint32_t operation_count = 0;
  std::uint32_t implicit_unit_count = 0;  // operands in which a bare unit stood for one of it
  bool conversion_requested = false;
  bool unit_named = false;            // the last operand was a number with a unit word
  bool unit_word_seen = false;        // a unit with "per" in its name, or of several parts
  bool output_format_chosen = false;  // "sci", "scientific"
  bool time_with_seconds = false;
  bool retry_allowed = false;   // a clock time was followed by a zone: see parse_expression
  bool named_constant = false;  // "pi", a physical constant, a note
  bool rate_applied = false;    // "3 h at $20/h": the next term may have a rate of its own
  /// The operation count at the first note, where that says that a function was applied, as in
  /// "5!". It holds while nothing follows.
  std::optional<std::uint32_t> function_noted;

  const ParserNotes& notes() const { return notes_ ? *notes_ : kNoNotes; }
  ParserNotes& edit_notes();
  /// Whether there is a note about what the line asks.
  bool expression_noted() const { return function_noted || notes().expression; }

 private:
  static const ParserNotes kNoNotes;
  std::shared_ptr<ParserNotes> notes_;
};

/// Words that stand side by side, joined by spaces, to look up shorter and shorter beginnings.
class WordRun {
 public:
  std::uint32_t count() const;
  std::string_view first(std::uint32_t words) const;
  void append(std::string_view word);

 private:
  std::string text_;
  absl::InlinedVector<std::uint32_t, 8> ends_;
};

/// A bracket that can't be read. Several readings of a line may come to it, and each of them to the
/// brackets inside, so that the next one is spared the way.
struct UnreadableBracket {
  std::uint32_t position = 0;  // behind the "("
  std::uint32_t nesting_depth = 0;
  bool retry_allowed = false;
  CalcError error;
};

class ParserContext : public ParserState {
 public:
  /// Tokens and configuration must outlive the context.
  ParserContext(const Tokens& tokens, const CalculatorConfig& config);
  ParserContext(ParserContext&&) = default;
  ParserContext& operator=(ParserContext&&) = default;

  const CalculatorConfig& config() const { return *config_; }
  const Clock& clock() const { return *config_->clock; }
  MeasurementSystem measurement_system() const { return config_->locale.measurement_system; }
  const Tokens& tokens() const { return *tokens_; }

  /// The token at position + offset, or null past the end.
  const Token* peek(std::uint32_t offset = 0) const {
    const std::size_t index = std::size_t{position} + offset;
    return index < token_count_ ? &(*tokens_)[index] : nullptr;
  }
  bool peek_is(Symbol symbol, std::uint32_t offset = 0) const {
    const Token* token = peek(offset);
    return token != nullptr && token->is(symbol);
  }
  template <class Payload>
  const Payload* peek_as(std::uint32_t offset = 0) const {
    const Token* token = peek(offset);
    return token == nullptr ? nullptr : token->as<Payload>();
  }
  /// Lines without words or places are plain arithmetic: no sentence, date or range is in them.
  bool has_words() const { return !source_texts_.empty(); }
  bool at_end() const { return position >= token_count_; }
  bool is_last(std::uint32_t offset = 0) const { return position + offset + 1 == token_count_; }
  /// Whether the user may still be typing. A question mark ends the line.
  bool may_go_on() const { return token_count_ == tokens_->size(); }

  /// A word token with this text, which is in lower case; the word itself may have capitals.
  bool peek_word_is(std::uint32_t offset, std::string_view text) const {
    return token_source_text(offset) == text;
  }
  /// As above for words that follow each other.
  bool peek_words_are(std::uint32_t offset, std::initializer_list<std::string_view> texts) const;
  /// As above at the position, and steps past it.
  bool eat_word(std::string_view text) {
    if (!peek_word_is(0, text)) return false;
    ++position;
    return true;
  }
  bool eat_any_word(std::initializer_list<std::string_view> texts);
  /// All of them, or none.
  bool eat_words(std::initializer_list<std::string_view> texts);
  bool eat(Symbol symbol) {
    if (!peek_is(symbol)) return false;
    ++position;
    return true;
  }
  /// "@" or the word "at".
  bool peek_at_sign() const { return peek_is(Symbol::At) || peek_word_is(0, "at"); }
  /// The word in lower case, "resolved place" for a place, empty for any other token.
  std::string_view token_source_text(std::uint32_t offset = 0) const {
    const std::size_t index = std::size_t{position} + offset;
    return index < source_texts_.size() ? source_texts_[index] : std::string_view();
  }
  /// The unit that the next `count` words name together.
  std::optional<UnitRow> unit_word_at(std::uint32_t count) const;
  /// The words from the position on, `most` at most: as written, or in lower case.
  WordRun words_ahead(std::uint32_t most) const;
  WordRun lower_words_ahead(std::uint32_t most) const;
  /// As written, and no more than a unit's name may have that begins with the first of them.
  WordRun unit_words_ahead(std::uint32_t most) const;

  ParserState checkpoint() const { return *this; }
  /// Also forgets the annotations from the restored position on.
  void restore(const ParserState& checkpoint);

  void annotate_token(std::uint32_t token, std::string_view type, std::string_view subtype = {});
  /// By token, up to the last one that has any; without a type where there is none.
  const std::vector<Annotation>& annotations() const { return annotations_; }

  /// Kept only while there is none: the first note of a parse wins.
  void note_expression(ExpressionNote note);
  void note_function() {
    if (!expression_noted()) function_noted = operation_count;
  }
  /// Makes way for another first note.
  void forget_expression_note();
  /// What an operator or a conversion makes of an interval of dates is no interval any more.
  void forget_date_interval();

  /// One unit, for a unit that was written without a number.
  CalcValue implicit_unit(CalcValue one) {
    ++implicit_unit_count;
    return one;
  }

  /// Notes a number or word that no reading took, when someone wants to know them.
  void record_unmatched_token();
  std::optional<std::vector<std::uint32_t>> unmatched_tokens;  // present: recorded

  // Not put back with a checkpoint.
  int operand_power = 0;  // how strongly the operator before this operand holds on to it
  std::uint32_t nesting_depth = 0;
  std::uint32_t complexity = 0;             // calls of parse_expression_bp, over both attempts
  std::optional<CivilDate> reference_date;  // stands in for today
  bool conversion_annotated = false;
  bool period_year_implied = false;
  std::optional<CalendarId> period_calendar;
  bool prefer_future = false;
  bool prefer_past = false;
  bool allows_short_dates = false;  // "12/25" is a date
  bool fallback_mode = false;       // the second attempt of parse_expression
  std::vector<UnreadableBracket> unreadable_brackets;

  /// Whether two words stand next to each other anywhere from the position on; remembers answers.
  bool word_pair_ahead(std::string_view first, std::string_view second) const;

 private:
  struct WordPair {
    std::string_view first;
    std::string_view second;
    std::optional<std::uint32_t> last;
  };

  const Tokens* tokens_;
  std::uint32_t token_count_;  // the vector has to divide for it
  const CalculatorConfig* config_;
  std::vector<std::string> lowered_;            // of words with capital letters
  std::vector<std::string_view> source_texts_;  // one for each token; none in plain arithmetic
  std::vector<Annotation> annotations_;
  mutable std::vector<WordPair> word_pairs_;
};

/// Puts the state back at the end of its scope, unless the reading was kept:
///
///   Attempt attempt(context);
///   if (!context.eat_word("per")) return not_mine;
///   ...
///   return attempt.keep(value);
class Attempt {
 public:
  explicit Attempt(ParserContext& context) : context_(context), start_(context.checkpoint()) {}
  ~Attempt() {
    if (!kept_) context_.restore(start_);
  }
  Attempt(const Attempt&) = delete;
  Attempt& operator=(const Attempt&) = delete;

  void keep() { kept_ = true; }
  template <class T>
  T keep(T value) {
    kept_ = true;
    return value;
  }
  /// Back to the start, for another try.
  void restart() { context_.restore(start_); }
  const ParserState& start() const { return start_; }

 private:
  ParserContext& context_;
  ParserState start_;
  bool kept_ = false;
};

}  // namespace calculator
