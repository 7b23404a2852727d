// Finds names of places by trial: a run of words is one when the line can be read with a place in
// its stead.
#include "live/unknown_places.h"

#include <algorithm>
#include <ranges>

#include "lexer/place_at.h"
#include "lexer/tokenizer.h"
#include "live/trial_parse.h"
#include "parser/parser.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"

namespace calculator {
namespace {

constexpr std::size_t kMostBytes = 1024;
constexpr std::size_t kMostTokens = 128;
constexpr int kMostPlaces = 8;
constexpr std::size_t kMostTokensInName = 16;
constexpr int kFewestLettersInName = 3;
constexpr int kFewestCjkLettersInName = 2;
constexpr int kMostParses = 64;  // for one line and one way to read "and"

constexpr std::string_view kWordsBesideNames[] = {
    "in",    "to",    "as",    "on",    "at",    "is",     "now",     "per",
    "for",   "from",  "when",  "time",  "date",  "plus",   "with",    "after",
    "local", "minus", "until", "since", "times", "before", "between", "distance"};

bool is_word(const Token& token) { return token.as<token::Word>() != nullptr; }
bool is_number(const Token& token) { return token.as<token::Number>() != nullptr; }
bool is_and(const Token& token) {
  const auto* word = token.as<token::Word>();
  return word != nullptr && equal_ignoring_case(word->text, "and");
}

/// "tomorrow", "friday" or "hours", but nothing short: "Jackson, MS" has no milliseconds.
bool names_time(const Token& token) {
  constexpr std::size_t kFewestLetters = 4;
  const auto* word = token.as<token::Word>();
  if (word == nullptr || word->text.size() < kFewestLetters) return false;
  const std::string lower = to_ascii_lower(word->text);
  const auto unit = find_unit(lower, MeasurementSystem::Metric);
  return (unit && unit_at(*unit).type == UnitType::Duration) || weekday_from_name(lower) ||
         is_one_of(lower, {"today", "tonight", "tomorrow", "yesterday"});
}

/// The "and" of "5 and 3" is part of no name.
bool joins_numbers(const Tokens& tokens, std::size_t index) {
  return is_and(tokens[index]) && ((index > 0 && is_number(tokens[index - 1])) ||
                                   (index + 1 < tokens.size() && is_number(tokens[index + 1])));
}

/// Whether a name that began earlier, or begins here, can go on with the token.
bool continues_name(const Tokens& tokens, std::size_t index) {
  const Token& token = tokens[index];
  if (is_number(token)) return true;
  if (joins_numbers(tokens, index)) return false;
  if (const auto* word = token.as<token::Word>()) {
    const bool is_hyphenated =  // "Newcastle-on-Tyne"
        index > 0 && !tokens[index - 1].is(Symbol::Comma) && joins_name(tokens, index - 1);
    if (is_hyphenated) return true;
    const std::string lower = to_ascii_lower(word->text);
    return std::ranges::find(kWordsBesideNames, lower) == std::end(kWordsBesideNames);
  }
  return joins_name(tokens, index);
}

class PlaceSearch {
 public:
  PlaceSearch(std::u32string_view line, const CalculatorConfig& config, bool and_in_names)
      : line_(line), config_(config), and_in_names_(and_in_names), parts_(config) {}

  /// `places` of the tokens stand for names already.
  std::optional<RewrittenLine> run(const Tokens& tokens, int places = 0) {
    if (parses_left_ == 0 || places > kMostPlaces) return std::nullopt;
    --parses_left_;
    ParserContext context(tokens, config_);
    context.unmatched_tokens.emplace();
    if (parse_expression(context) && context.at_end()) {
      if (places == 0) return std::nullopt;
      return RewrittenLine{tokens, {}, context.annotations()};
    }
    for (const std::size_t first : *context.unmatched_tokens | std::views::reverse) {
      if (first > 0 && is_number(tokens[first - 1])) continue;
      if (auto line = try_names(tokens, first, places)) return line;
    }
    return std::nullopt;
  }

 private:
  /// The shortest name that begins at the token and lets the line be read.
  std::optional<RewrittenLine> try_names(const Tokens& tokens, std::size_t first, int places) {
    const std::size_t end = std::min(first + kMostTokensInName, tokens.size());
    const std::size_t known_end = first + find_place_at(tokens, first).tokens;
    for (std::size_t last = first; last < end && continues_name(tokens, last); ++last) {
      if (!and_in_names_ && is_and(tokens[last])) break;
      if (names_time(tokens[last])) {
        if (last > first) break;
        continue;  // "Friday Harbor" only begins with one
      }
      // "New" of "New York" is no name, but "Trinidad" of "Trinidad and Tobago" is.
      if (last + 1 < known_end && !is_and(tokens[last + 1])) continue;
      if (!is_word(tokens[last]) && !is_number(tokens[last])) continue;
      const auto place = unknown_place(tokens[first].start, tokens[last].end);
      if (!place || is_amount({tokens.begin() + first, tokens.begin() + last + 1})) continue;

      Tokens rewritten(tokens.begin(), tokens.begin() + first);
      rewritten.push_back({*place, tokens[first].start, tokens[last].end, tokens[first].glued});
      rewritten.insert(rewritten.end(), tokens.begin() + last + 1, tokens.end());
      if (auto line = run(rewritten, places + 1)) return line;
    }
    return std::nullopt;
  }

  /// "5 days"
  bool is_amount(const Tokens& name) {
    return std::ranges::any_of(name, is_number) && parts_.has_value(name);
  }

  /// A place of that name somewhere, unless the gazetteer knows where it lies.
  std::optional<token::ProviderRecord> unknown_place(std::size_t start, std::size_t end) const {
    const std::u32string_view characters = line_.substr(start, end - start);
    const bool cjk = std::ranges::all_of(characters, is_cjk_letter);
    const int fewest_letters = cjk ? kFewestCjkLettersInName : kFewestLettersInName;
    if (std::ranges::count_if(characters, is_letter) < fewest_letters) return std::nullopt;
    std::string name = characters_to_utf8(characters);
    const Place* known = find_place(name);
    if (known != nullptr && known->latitude && known->longitude) return std::nullopt;
    return token::ProviderRecord{
        std::make_shared<const FetchedPlace>(FetchedPlace{45.0, 0.0, std::move(name), "UTC"})};
  }

  std::u32string_view line_;
  const CalculatorConfig& config_;
  bool and_in_names_;
  PartParser parts_;
  int parses_left_ = kMostParses;
};

}  // namespace

std::optional<RewrittenLine> find_unknown_places(std::string_view line,
                                                 const CalculatorConfig& config) {
  if (line.size() > kMostBytes) return std::nullopt;
  const Result<Tokens> tokens = tokenize(line, config);
  if (!tokens || tokens->size() > kMostTokens) return std::nullopt;

  const std::u32string characters = utf8_to_characters(line);
  std::optional<RewrittenLine> found;
  // "Paris and Smallville" are two places before they are one.
  if (std::ranges::any_of(*tokens, is_and))
    found = PlaceSearch(characters, config, false).run(*tokens);
  if (!found) found = PlaceSearch(characters, config, true).run(*tokens);
  if (!found) return std::nullopt;
  for (std::size_t i = 0; i < found->tokens.size(); ++i) {
    if (const auto* record = found->tokens[i].as<token::ProviderRecord>()) {
      found->slots.push_back({i, PlaceRequest{record->place->name, PlaceFunction::Lookup}});
    }
  }
  return found;
}

}  // namespace calculator
