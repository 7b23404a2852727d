// The typed line cut into pieces, each with the kind of thing it is, for the host to colour.
#include <algorithm>
#include <array>
#include <span>

#include "calendar/special_days.h"
#include "engine/engine.h"
#include "engine/phrase_highlight.h"
#include "facts/facts.h"
#include "lexer/place_at.h"
#include "places/place.h"
#include "text/ascii.h"
#include "text/character_index.h"
#include "text/unicode.h"
#include "time/zone_abbreviation.h"
#include "units/catalog.h"
#include "units/money.h"

namespace calculator {
namespace {

constexpr Annotation kNumber{"number", "decimalNumber"};
constexpr Annotation kUnit{"unit"};
constexpr Annotation kPlace{"timezone"};
constexpr Annotation kDateComponents{"dateComponents"};
constexpr Annotation kDate{"datestamp"};
constexpr Annotation kPlainWord{"wordComment"};
constexpr Annotation kWhiteSpace{"whitespace"};
constexpr Annotation kSubtraction{"operator", "subtractionOperator"};
constexpr Annotation kDivision{"operator", "divisionOperator"};
constexpr Annotation kMultiplication{"operator", "multiplicationOperator"};

struct SymbolStyle {
  Symbol symbol;
  Annotation style;
};
constexpr SymbolStyle kSymbolStyles[] = {
    {Symbol::Plus, {"operator", "additionOperator"}},
    {Symbol::Minus, kSubtraction},
    {Symbol::Multiply, kMultiplication},
    {Symbol::Slash, kDivision},
    {Symbol::Power, {"operator", "powerOperator"}},
    {Symbol::Exclamation, {"operator"}},
    {Symbol::Percent, {"percentageSymbol"}},
    {Symbol::Question, {"other"}},
    {Symbol::OpenParen, {"bracket", "openBracket"}},
    {Symbol::CloseParen, {"bracket", "closeBracket"}},
    {Symbol::Comma, kPlainWord},
    {Symbol::Ampersand, {"operator", "bitwiseAndOperator"}},
    {Symbol::Pipe, {"operator", "bitwiseOrOperator"}},
    {Symbol::ShiftLeft, {"operator", "bitwiseLeftShiftOperator"}},
    {Symbol::ShiftRight, {"operator", "bitwiseRightShiftOperator"}},
    {Symbol::Less, {"operator", "lessThan"}},
    {Symbol::Greater, {"operator", "greaterThan"}},
    {Symbol::LessEqual, {"operator", "lessThanOrEqualTo"}},
    {Symbol::GreaterEqual, {"operator", "greaterThanOrEqualTo"}},
    {Symbol::EqualEqual, {"operator", "equalTo"}},
    {Symbol::NotEqual, {"operator", "notEqualTo"}},
    {Symbol::Equals, {"operator"}},
    {Symbol::Prime, kUnit},
    {Symbol::DoublePrime, kUnit},
    {Symbol::At, kPlainWord},
};

struct WordStyle {
  std::string_view word;
  Annotation style;
};
constexpr WordStyle kWordStyles[] = {
    {"x", kMultiplication},
    {"in", kPlainWord},
    {"to", kPlainWord},
    {"as", kPlainWord},
    {"am", {"dateWord", "dateWordAm"}},
    {"pm", {"dateWord", "dateWordPm"}},
    {"per", kDivision},
    {"and", {"conjunctionWord", "conjunctionWordAnd"}},
    {"sum", {"statisticType", "statisticWordTotal"}},
    {"total", {"statisticType", "statisticWordTotal"}},
    {"count", {"statisticType", "statisticWordCount"}},
    {"gcd", {"statisticType", "statisticWordGCD"}},
    {"gcf", {"statisticType", "statisticWordGCD"}},
    {"lcm", {"statisticType", "statisticWordLCM"}},
    {"max", {"statisticType", "statisticWordGreater"}},
    {"greater", {"statisticType", "statisticWordGreater"}},
    {"larger", {"statisticType", "statisticWordGreater"}},
    {"lesser", {"statisticType", "statisticWordLesser"}},
    {"smaller", {"statisticType", "statisticWordLesser"}},
    {"now", kDateComponents},
    {"today", kDateComponents},
    {"midday", kDateComponents},
    {"noon", kDateComponents},
    {"next", kDateComponents},
    {"last", kDateComponents},
    {"tomorrow", kDateComponents},
    {"midnight", kDateComponents},
    {"yesterday", kDateComponents},
    {"time", {"dateWord", "dateWordTime"}},
    {"monthly", {"periodicity", "periodWordMonthly"}},
    {"timespan", {"timespanWord"}},
};

constexpr WordStyle kPhraseStyles[] = {
    {"std dev", {"statisticType", "statisticWordStandardDeviation"}},
    {"standard deviation", {"statisticType", "statisticWordStandardDeviation"}},
    {"greatest common divisor", {"statisticType", "statisticWordGCD"}},
    {"greatest common factor", {"statisticType", "statisticWordGCD"}},
    {"lowest common multiple", {"statisticType", "statisticWordLCM"}},
};

std::optional<Annotation> find_style(std::span<const WordStyle> styles, std::string_view word) {
  const auto row = std::ranges::find(styles, word, &WordStyle::word);
  if (row == styles.end()) return std::nullopt;
  return row->style;
}

/// Of any script: the line is highlighted as it was typed.
bool is_digit(char32_t character) { return is_letter_or_digit(character) && !is_letter(character); }

/// A conversion's word never belongs to a name.
bool separates_names(std::string_view lower_case_word) {
  return lower_case_word == "in" || lower_case_word == "to" || lower_case_word == "as" ||
         lower_case_word == "per";
}

/// Whether a sign after this token belongs to the number that follows it.
bool expects_operand(const Token& token) {
  constexpr Symbol kSymbols[] = {Symbol::Plus,  Symbol::Minus,     Symbol::Multiply, Symbol::Slash,
                                 Symbol::Power, Symbol::OpenParen, Symbol::Comma,    Symbol::At};
  return token.as<token::SuperscriptExponent>() != nullptr ||
         std::ranges::any_of(kSymbols, [&token](Symbol symbol) { return token.is(symbol); });
}

class Highlighter {
 public:
  Highlighter(std::string_view line, const Tokens& tokens, const CalculatorConfig& config,
              const std::vector<Annotation>& annotations)
      : line_(line), tokens_(tokens), config_(config), annotations_(annotations) {}

  HighlightList run() &&;

 private:
  /// Highlights what begins with the token, and answers how many tokens that took. None: the rule
  /// has nothing to say.
  using Rule = std::size_t (Highlighter::*)(std::size_t index);
  static const std::array<Rule, 9> kRules;

  std::size_t provider_data(std::size_t index);
  std::size_t digits_of_date(std::size_t index);
  std::size_t annotated(std::size_t index);
  std::size_t quoted_text(std::size_t index);
  std::size_t signed_number(std::size_t index);
  std::size_t ordinal_number(std::size_t index);
  std::size_t unit_quotient(std::size_t index);
  std::size_t name(std::size_t index);
  std::size_t single_token(std::size_t index);

  std::optional<Annotation> name_style(std::string_view text, bool several_words) const;
  Annotation word_style(std::size_t index) const;
  Annotation token_style(std::size_t index) const;

  const Token* token(std::size_t index) const {
    return index < tokens_.size() ? &tokens_[index] : nullptr;
  }
  const Token* glued_token(std::size_t index) const {
    return index < tokens_.size() && tokens_[index].glued ? &tokens_[index] : nullptr;
  }
  const token::Word* word(std::size_t index) const {
    return index < tokens_.size() ? tokens_[index].as<token::Word>() : nullptr;
  }
  bool word_is(std::size_t index, std::string_view text) const {
    return word(index) != nullptr && equals_ignoring_case(word(index)->text, text);
  }
  MeasurementSystem measurement_system() const { return config_.locale.measurement_system; }

  /// The line from one token to the end of another.
  std::string_view text_of(std::size_t first, std::size_t last) const {
    return line_.slice(tokens_[first].start, tokens_[last].end);
  }
  void add(const Annotation& style, std::string_view text) {
    entries_.push_back({style.type, style.subtype, std::string(text)});
  }
  std::size_t add_tokens(const Annotation& style, std::size_t index, std::size_t count) {
    add(style, text_of(index, index + count - 1));
    return count;
  }
  void add_all(const HighlightList& tokens) {
    entries_.insert(entries_.end(), tokens.begin(), tokens.end());
  }

  const CharacterIndex line_;
  const Tokens& tokens_;
  const CalculatorConfig& config_;
  const std::vector<Annotation>& annotations_;
  HighlightList entries_;
};

/// The first that has something to say decides. An annotation of the parser keeps a token from
/// beginning a longer piece, but not from becoming part of one.
constexpr std::array<Highlighter::Rule, 9> Highlighter::kRules = {
    &Highlighter::provider_data, &Highlighter::digits_of_date, &Highlighter::annotated,
    &Highlighter::quoted_text,   &Highlighter::signed_number,  &Highlighter::ordinal_number,
    &Highlighter::unit_quotient, &Highlighter::name,           &Highlighter::single_token,
};

HighlightList Highlighter::run() && {
  entries_.reserve(2 * tokens_.size());  // mostly a space after each
  std::size_t covered = 0;
  for (std::size_t index = 0; index < tokens_.size();) {
    if (covered < tokens_[index].start)
      add(kWhiteSpace, line_.slice(covered, tokens_[index].start));
    std::size_t count = 0;
    for (auto rule = kRules.begin(); count == 0; ++rule) count = (this->**rule)(index);
    index += count;
    covered = tokens_[index - 1].end;
  }
  if (covered < line_.size()) add(kWhiteSpace, line_.slice(covered, line_.size()));
  return std::move(entries_);
}

std::size_t Highlighter::provider_data(std::size_t index) {
  const Token& token = tokens_[index];
  if (const auto* phrase = token.as<token::ProviderTextValue>()) {
    add_all(weather_phrase_tokens(text_of(index, index), phrase->text));
  } else if (const auto* value = token.as<token::ProviderValue>()) {
    add_all(*value->words);
  } else if (token.as<token::ProviderRecord>() != nullptr) {
    add({"dynamicPlace"}, text_of(index, index));
  } else {
    return 0;
  }
  return 1;
}

/// "5/6/2024" and "10:30" digit by digit, "5.6.2024" as one piece.
std::size_t Highlighter::digits_of_date(std::size_t index) {
  const Token& token = tokens_[index];
  const auto* date = token.as<token::NumericDate>();
  if (date != nullptr && date->parts.separator == '.') return add_tokens(kDateComponents, index, 1);
  if (date == nullptr && token.as<token::ClockTime>() == nullptr &&
      token.as<token::Timecode>() == nullptr) {
    return 0;
  }
  const std::u32string characters = utf8_to_characters(text_of(index, index));
  for (std::size_t start = 0; start < characters.size();) {
    std::size_t end = start;
    while (is_digit(character_at(characters, end))) ++end;
    const auto text = [&] { return line_.slice(token.start + start, token.start + end); };
    if (end > start) {
      add(kNumber, text());
    } else {
      const char32_t sign = characters[end++];
      const bool minus = sign == U'-' || sign == U'−';
      add(minus          ? kSubtraction
          : sign == U'/' ? kDivision
          : sign == U':' ? Annotation{"colon"}
                         : kDateComponents,
          text());
    }
    start = end;
  }
  return 1;
}

std::size_t Highlighter::annotated(std::size_t index) {
  if (index >= annotations_.size() || annotations_[index].type.empty()) return 0;
  return add_tokens(annotations_[index], index, 1);
}

std::size_t Highlighter::quoted_text(std::size_t index) {
  const Token& token = tokens_[index];
  if (token.as<token::StringLiteral>() == nullptr) return 0;
  add(kPlainWord, line_.slice(token.start, token.start + 1));
  if (token.end - token.start > 2) add(kPlainWord, line_.slice(token.start + 1, token.end - 1));
  add(kPlainWord, line_.slice(token.end - 1, token.end));
  return 1;
}

std::size_t Highlighter::signed_number(std::size_t index) {
  const Token& sign = tokens_[index];
  if (!sign.is(Symbol::Plus) && !sign.is(Symbol::Minus)) return 0;
  if (index > 0 && !expects_operand(tokens_[index - 1])) return 0;
  const Token* number = glued_token(index + 1);
  if (number == nullptr || number->as<token::Number>() == nullptr) return 0;
  return add_tokens(kNumber, index, 2);
}

std::size_t Highlighter::ordinal_number(std::size_t index) {
  constexpr std::string_view kSuffixes[] = {"st", "nd", "rd", "th"};
  if (tokens_[index].as<token::Number>() == nullptr || glued_token(index + 1) == nullptr) return 0;
  const auto is_next = [this, index](std::string_view text) { return word_is(index + 1, text); };
  if (std::ranges::none_of(kSuffixes, is_next)) return 0;
  return add_tokens({"number", "ordinalNumber"}, index, 2);
}

/// "km/h"
std::size_t Highlighter::unit_quotient(std::size_t index) {
  if (word(index) == nullptr || word(index + 2) == nullptr) return 0;
  const Token* slash = glued_token(index + 1);
  if (slash == nullptr || !slash->is(Symbol::Slash) || glued_token(index + 2) == nullptr) return 0;
  if (!find_unit(text_of(index, index + 2), measurement_system())) return 0;
  return add_tokens(kUnit, index, 3);
}

/// The longest run of words that names a unit, a place or the like.
std::size_t Highlighter::name(std::size_t index) {
  if (word(index) == nullptr || word_is(index, "am") || word_is(index, "pm")) return 0;
  static const auto kMostWords = static_cast<std::size_t>(
      std::max({3, max_unit_name_words(), max_place_name_words(), substance_name_max_words()}));

  Annotation style;
  std::size_t words = 0;
  for (std::size_t count = 1; count <= kMostWords; ++count) {
    const std::size_t last = index + count - 1;
    if (word(last) == nullptr || separates_names(to_ascii_lower(word(last)->text))) break;
    if (count > 1 && tokens_[last].glued) break;
    if (const auto found = name_style(text_of(index, last), count > 1)) {
      style = *found;
      words = count;
    }
  }
  const NamedPlace place = find_place_at(tokens_, index);
  if (place.tokens > std::max<std::size_t>(words, 1)) {  // "Port-au-Prince"
    return add_tokens(kPlace, index, place.tokens);
  }
  return words == 0 ? 0 : add_tokens(style, index, words);
}

std::optional<Annotation> Highlighter::name_style(std::string_view text, bool several_words) const {
  const bool has_capital = std::ranges::any_of(text, [](char c) { return c >= 'A' && c <= 'Z'; });
  const std::string lower = has_capital ? to_lower(text) : std::string(text);
  if (const auto style = find_style(kPhraseStyles, lower)) return style;
  if (substance_density(lower)) return Annotation{"substance"};

  const Place* place = find_place(text);
  const bool is_place =
      place != nullptr && (place->kind != PlaceKind::Airport || is_iata_code_match(text, place));
  // "Pa" is pascals, "pa" the place.
  const bool rather_unit = !several_words && has_capital && unit_alias_lookup(text);
  if (is_place && !rather_unit) return kPlace;

  if (find_unit(text, measurement_system())) return kUnit;
  if (several_words && currency_minor_unit_word(lower)) return kUnit;
  return std::nullopt;
}

Annotation Highlighter::word_style(std::size_t index) const {
  const std::string& written = word(index)->text;
  const std::string lower = to_lower(written);
  if (lower == "time") {
    const bool follows_kind =
        index > 0 && (word_is(index - 1, "lap") || word_is(index - 1, "unix"));
    if (follows_kind || word_is(index + 1, "span") || word_is(index + 1, "stamp")) {
      return kPlainWord;
    }
  }
  if (const auto style = find_style(kWordStyles, lower)) return *style;
  if (month_from_english_name(lower)) return {"dateWord", "dateWordMonthOfYear"};
  if (weekday_from_name(lower) || is_special_day(lower)) return kDate;
  if (lookup_zone_abbreviation(written) || resolve_place(written) != nullptr) return kPlace;
  if (find_unit(lower, measurement_system())) return kUnit;
  if (const auto currency = currency_alias_lookup(lower); currency && *currency != "cents") {
    return kUnit;
  }
  const CurrencyRates& rates = config_.currency_rates;
  const bool is_code = written.size() == 3 && rates.contains(to_ascii_upper(written));
  const bool is_satoshi = lower == "satoshi" && rates.contains("Satoshi");
  return is_code || is_satoshi ? kUnit : kPlainWord;
}

Annotation Highlighter::token_style(std::size_t index) const {
  return std::visit(
      Overloaded{
          [](Symbol symbol) {
            return std::ranges::find(kSymbolStyles, symbol, &SymbolStyle::symbol)->style;
          },
          [](const token::Number&) { return kNumber; },
          [](const BasedInteger& integer) -> Annotation {
            switch (integer.radix) {
              case Radix::Binary:
                return {"number", "binaryNumber"};
              case Radix::Octal:
                return {"number", "octalNumber"};
              case Radix::Hexadecimal:
                return {"number", "hexadecimalNumber"};
            }
            std::unreachable();
          },
          [this, index](const token::Word&) { return word_style(index); },
          [](const Color&) { return Annotation{"color"}; },
          [](const token::CurrencyCode&) { return kUnit; },
          [](const token::StockTicker&) { return kUnit; },
          [](const token::SuperscriptExponent&) {
            return Annotation{"operator", "powerOperator"};
          },
          [](const token::PerMille&) { return Annotation{"percentageSymbol"}; },
          [](const token::Datestamp&) { return kDate; },
          [](const auto&) { return kPlainWord; },  // earlier rules took them
      },
      tokens_[index].kind);
}

std::size_t Highlighter::single_token(std::size_t index) {
  return add_tokens(token_style(index), index, 1);
}

}  // namespace

HighlightList highlight_tokens(std::string_view line, const Tokens& tokens,
                               const CalculatorConfig& config,
                               const std::vector<Annotation>& annotations) {
  return Highlighter(line, tokens, config, annotations).run();
}

}  // namespace calculator
