/*
 * Finds travel-time phrases within a longer calculation and puts one token with a trial duration
 * of an hour in place of each. The borders where a phrase may end are worked out once for all
 * tokens. A walk from left to right then tries to match a phrase up to each border, the nearest
 * first. The result is returned only if it parses, with a slot for each phrase that holds its
 * request and the place of its token.
 */
#include "live/travel_operands.h"

#include <algorithm>

#include "lexer/tokenizer.h"
#include "live/line_tokens.h"
#include "live/travel_phrase.h"
#include "live/trial_parse.h"
#include "parser/parser.h"
#include "text/words.h"

namespace calculator {
namespace {

constexpr std::size_t kMostBytes = 1024;
constexpr std::size_t kMostTokens = 512;
constexpr std::size_t kMostPhrases = 8;

const std::shared_ptr<const CalcValue>& one_hour() {
  static const auto kValue = std::make_shared<const CalcValue>(Timespan{3600});
  return kValue;
}

/// Every phrase for a travel time has one of these.
bool is_travel_word(std::string_view word) {
  // A filter ahead of the costly matching. A new phrase for a mode in travel_phrase.cc needs one
  // of its words here, or it is never tried inside a calculation.
  return is_one_of(word, {"car", "foot", "walk", "time", "drive", "travel", "driving", "journey",
                          "transit", "walking", "transport", "automobile"});
}

class TravelReader {
 public:
  TravelReader(std::string_view line, const Tokens& tokens, const CalculatorConfig& config)
      : tokens_(line, tokens),
        config_(config),
        next_travel_word_(tokens_.next_words(is_travel_word)),
        parts_(config) {
    // Runs last because find_border uses the other members and spends the token budget of parts_.
    // With the borders stored, read() needs no more trials of that kind and can be const.
    for (std::size_t index = 0; index < tokens.size(); ++index) {
      borders_.push_back(find_border(index));
    }
  }

  std::optional<RewrittenLine> read() const;

 private:
  struct FoundPhrase {
    TravelPhrase phrase;
    std::size_t last = 0;  // its last token
  };
  std::optional<FoundPhrase> read_phrase(std::size_t first) const;

  Border find_border(std::size_t index);
  bool is_operator_word(std::size_t index) const;
  bool is_operator(std::size_t index) const;
  bool ends_operand(std::size_t index) const;
  bool starts_conversion(std::size_t index);
  bool starts_phrase(std::size_t index) const;
  bool can_start(std::size_t index) const;

  LineTokens tokens_;
  const CalculatorConfig& config_;
  std::vector<std::size_t> next_travel_word_;  // from each token on
  PartParser parts_;
  // The border at an index tells whether a phrase may end just before that token: at None it
  // can't, at Soft it may or may go on, at Hard the search stops.
  std::vector<Border> borders_;
};

bool TravelReader::is_operator_word(std::size_t index) const {
  return tokens_.is_word(index, {"mod", "plus", "over", "minus", "times"}) ||
         (tokens_.is_word(index, {"divided", "multiplied"}) && tokens_.is_word(index + 1, {"by"}));
}

bool TravelReader::is_operator(std::size_t index) const {
  // A minus that counts as a hyphen is left out, so it doesn't cut a name in two.
  return tokens_.is_operator_sign(index) || tokens_.is(index, Symbol::OpenParen) ||
         tokens_.is(index, Symbol::CloseParen) ||
         (tokens_.is(index, Symbol::Minus) && !tokens_.is_hyphen(index));
}

bool TravelReader::ends_operand(std::size_t index) const {
  return index >= tokens_.size() || tokens_.is(index, Symbol::Comma) || is_operator(index) ||
         is_operator_word(index);
}

Border TravelReader::find_border(std::size_t index) {
  if (is_operator(index)) return Border::Hard;
  if (is_operator_word(index)) return Border::Soft;
  // These words are often part of the phrase itself, as in "drive to Oxford", so they are a border
  // only where a conversion follows.
  if (tokens_.is_word(index, {"in", "to", "as"})) return soft_border_if(starts_conversion(index));
  // A comma separates only when a new value follows: a parenthesis, a number or another phrase.
  // That of "Leeds, England" stays in the name, and one at the end of the line is no border.
  if (!tokens_.is(index, Symbol::Comma) || index + 1 == tokens_.size()) return Border::None;
  return soft_border_if(tokens_.is(index + 1, Symbol::OpenParen) ||
                        tokens_[index + 1].as<token::Number>() != nullptr ||
                        starts_phrase(index + 1));
}

/// "in minutes" converts the duration, "in km/h" what is calculated with it.
bool TravelReader::starts_conversion(std::size_t index) {
  if (index + 1 == tokens_.size()) return false;
  const token::Word* target = tokens_.word(index + 1);
  // A unit right after "in" settles it without a trial parse, which also spares the budget.
  if (tokens_.is_word(index, {"in"}) && target != nullptr &&
      find_unit(target->text, config_.locale.measurement_system)) {
    return true;
  }
  // The trial reads as one hour, then the word and what follows it up to the end of the operand.
  // Once the budget of parts_ can't cover the trial, the answer is no and the word stays in the
  // phrase.
  Tokens trial{{token::ProviderTextValue{{}, one_hour()}}, tokens_[index], tokens_[index + 1]};
  for (std::size_t next = index + 2; !ends_operand(next); ++next) trial.push_back(tokens_[next]);
  return parts_.has_value(trial);
}

bool TravelReader::starts_phrase(std::size_t index) const {
  if (tokens_.word(index) == nullptr) return false;
  for (std::size_t last = index; !ends_operand(last); ++last) {
    if (match_travel_phrase(tokens_.text(index, last))) return true;
  }
  return false;
}

bool TravelReader::can_start(std::size_t index) const {
  if (tokens_.word(index) == nullptr) return false;
  // A phrase must begin where an operand can: at the start, after a comma or after an operator.
  // "by" is the end of "divided by".
  return index == 0 || tokens_.is(index - 1, Symbol::Comma) || is_operator(index - 1) ||
         tokens_.is_word(index - 1, {"x", "by", "mod", "plus", "over", "minus", "times"});
}

std::optional<TravelReader::FoundPhrase> TravelReader::read_phrase(std::size_t first) const {
  if (!can_start(first)) return std::nullopt;
  for (std::size_t last = first; last < tokens_.size(); ++last) {
    // Looks at the border after `last`; the end of the line counts as hard. In "drive to Oxford +
    // 20 min" the phrase ends before the plus or not at all.
    const Border border = last + 1 == tokens_.size() ? Border::Hard : borders_[last + 1];
    if (border == Border::None) continue;
    // Without a travel word between `first` and `last` no phrase can match, so the match is
    // skipped.
    auto phrase = next_travel_word_[first] <= last
                      ? match_checked_travel_phrase(tokens_.text(first, last), config_)
                      : std::nullopt;
    if (phrase) return FoundPhrase{*std::move(phrase), last};
    if (border == Border::Hard) break;
  }
  return std::nullopt;
}

std::optional<RewrittenLine> TravelReader::read() const {
  RewrittenLine line;
  for (std::size_t index = 0; index < tokens_.size();) {
    auto found = read_phrase(index);
    if (!found) {
      line.tokens.push_back(tokens_[index++]);
      continue;
    }
    auto& [phrase, last] = *found;
    if (index == 0 && last + 1 == tokens_.size()) return std::nullopt;
    if (line.slots.size() == kMostPhrases) return std::nullopt;
    phrase.request.as_value = true;
    // The slot counts tokens of the rewritten line, so it is taken before the push. In "2 * drive
    // to Oxford + 20 min" it is 2, and the three words of the phrase become one token.
    line.slots.push_back({line.tokens.size(), std::move(phrase.request)});
    line.tokens.push_back(
        {.kind = token::ProviderValue{one_hour(), std::make_shared<const HighlightList>(
                                                      std::move(phrase.tokens))},
         .start = tokens_[index].start,
         .end = tokens_[last].end,
         .glued = tokens_[index].glued});
    index = last + 1;
  }
  if (line.slots.empty()) return std::nullopt;

  ParserContext context(line.tokens, config_);
  // Clashing units are refused here too, since the real duration will have the same kind of unit
  // as the trial hour.
  if (is_misread_or_misfit(parse_expression(context))) return std::nullopt;
  line.annotations = context.annotations();
  return line;
}

}  // namespace

std::optional<RewrittenLine> read_travel_operands(std::string_view line,
                                                  const CalculatorConfig& config) {
  // The limits and the search for a travel word come before the reader is built, whose borders may
  // need many trial parses.
  if (line.size() > kMostBytes) return std::nullopt;
  if (std::ranges::none_of(split_letter_runs(line), is_travel_word)) return std::nullopt;
  const Result<Tokens> tokens = tokenize(line, config);
  if (!tokens || tokens->size() > kMostTokens) return std::nullopt;
  return TravelReader(line, *tokens, config).read();
}

}  // namespace calculator
