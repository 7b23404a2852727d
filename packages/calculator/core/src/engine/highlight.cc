// The typed line cut into pieces, each with the kind of thing it is, for the host to colour.
#include <algorithm>

#include "calendar/special_days.h"
#include "engine/engine.h"
#include "engine/highlight_styles.h"
#include "engine/phrase_highlight.h"
#include "facts/facts.h"
#include "lexer/place_at.h"
#include "places/place.h"
#include "text/ascii.h"
#include "text/character_index.h"
#include "text/unicode.h"
#include "text/words.h"
#include "time/zone_abbreviation.h"
#include "units/catalog.h"
#include "units/money.h"

namespace calculator {
namespace {

/// Of any script: the line is highlighted as it was typed.
bool is_digit(char32_t character) { return is_letter_or_digit(character) && !is_letter(character); }

/// Of a sign inside a date or time.
Annotation sign_style(char32_t sign) {
  // Both the ASCII hyphen and the true minus sign count. Other signs, such as a dot, take the
  // style of the date itself.
  if (sign == U'-' || sign == U'−') return kSubtraction;
  if (sign == U'/') return kDivision;
  return sign == U':' ? Annotation{"colon"} : kDateComponents;
}

/// A conversion's word never belongs to a name.
bool separates_names(std::string_view word) { return is_one_of(word, {"in", "to", "as", "per"}); }

/// Whether a sign after this token belongs to the number that follows it.
bool expects_operand(const Token& token) {
  // After a number, a word or a closing bracket the sign is an operator instead, so in "3 -5" the
  // minus stands by itself.
  constexpr Symbol kSymbols[] = {Symbol::Plus,  Symbol::Minus,     Symbol::Multiply, Symbol::Slash,
                                 Symbol::Power, Symbol::OpenParen, Symbol::Comma,    Symbol::At};
  return token.as<token::SuperscriptExponent>() != nullptr ||
         std::ranges::any_of(kSymbols, [&token](Symbol symbol) { return token.is(symbol); });
}

/// Tokens that are highlighted as one.
struct Piece {
  // `run` advances by `tokens`, so a piece that reaches it must cover at least one. The default
  // also serves tokens that `add_pieces_of` has already written.
  Annotation style;
  std::size_t tokens = 1;
};

// Walks the tokens once, from left to right, and collects the pieces in `pieces_`. Tokens,
// configuration and annotations are held by reference and must outlive the object. Annotations
// belong to tokens by index.
class Highlighter {
 public:
  Highlighter(std::string_view line, const Tokens& tokens, const CalculatorConfig& config,
              const std::vector<Annotation>& annotations)
      : line_(line), tokens_(tokens), config_(config), annotations_(annotations) {}

  // Callable on an rvalue alone, because it moves the collected pieces out and leaves the object
  // spent.
  HighlightList run() &&;

 private:
  /// Adds a token that consists of several pieces. False: it does not.
  bool add_pieces_of(std::size_t index);
  bool add_digits(const Token& date_or_time);
  bool add_quoted(const Token& text);

  Piece piece_at(std::size_t index) const;
  Piece piece_at_sign(Symbol symbol, std::size_t index) const;
  Piece piece_at_number(std::size_t index) const;
  Piece piece_at_word(const std::string& word, std::size_t index) const;
  Piece longest_name_at(std::size_t index) const;
  bool is_unit_quotient(std::size_t index) const;
  std::optional<Annotation> name_style(std::string_view text, bool several_words,
                                       bool may_be_place) const;
  /// Of a word that begins no name.
  Annotation word_style(const std::string& written, std::size_t index) const;

  // The annotations may be fewer than the tokens, or none at all; an empty type also means that
  // the parser said nothing about the token.
  bool is_annotated(std::size_t index) const {
    return index < annotations_.size() && !annotations_[index].type.empty();
  }
  // The flag sits on the later of two tokens, so asking for index + 1 tells whether the next one
  // follows without a gap. Past the end the answer is null, which lets callers look ahead freely.
  const Token* glued_token(std::size_t index) const {
    return index < tokens_.size() && tokens_[index].glued ? &tokens_[index] : nullptr;
  }
  // Null both past the end and for a token that is not a word, so look-ahead needs no bounds check
  // of its own.
  const token::Word* word(std::size_t index) const {
    return index < tokens_.size() ? tokens_[index].as<token::Word>() : nullptr;
  }
  bool word_is(std::size_t index, std::string_view text) const {
    return word(index) != nullptr && equal_ignoring_case(word(index)->text, text);
  }
  MeasurementSystem measurement_system() const { return config_.locale.measurement_system; }

  /// The line from one token to the end of another.
  std::string_view text_of(std::size_t first, std::size_t last) const {
    // Whatever stands between the tokens is included, such as the space in "std dev".
    return line_.slice(tokens_[first].start, tokens_[last].end);
  }
  void add(const Annotation& style, std::string_view text) {
    pieces_.add(style.type, style.subtype, text);
  }

  const CharacterIndex line_;
  const Tokens& tokens_;
  const CalculatorConfig& config_;
  const std::vector<Annotation>& annotations_;
  HighlightList pieces_;
};

HighlightList Highlighter::run() && {
  pieces_.reserve(tokens_.size());
  // The end of the last token written, in the same units as token positions. A gap before the next
  // token is written as white space, which keeps the pieces contiguous.
  std::size_t covered = 0;
  for (std::size_t index = 0; index < tokens_.size();) {
    if (covered < tokens_[index].start) {
      add(kWhiteSpace, line_.slice(covered, tokens_[index].start));
    }
    Piece piece;
    // Tokens that split into several pieces come first. Otherwise `piece_at` may join several
    // tokens into one piece, and its text runs from the first to the last of them.
    if (!add_pieces_of(index)) {
      piece = piece_at(index);
      add(piece.style, text_of(index, index + piece.tokens - 1));
    }
    index += piece.tokens;
    covered = tokens_[index - 1].end;
  }
  // Text after the last token also counts as white space; with no tokens that is the whole line.
  if (covered < line_.size()) add(kWhiteSpace, line_.slice(covered, line_.size()));
  return std::move(pieces_);
}

// Dates, times and fetched values are split whatever the parser annotated. Quoted text is split
// just when it has no annotation, else `piece_at` uses the annotation for the whole token.
bool Highlighter::add_pieces_of(std::size_t index) {
  const Token& token = tokens_[index];
  return visit_token(
      Overloaded{
          [&](const token::ProviderTextValue& phrase) {
            pieces_.add_all(weather_phrase_tokens(text_of(index, index), phrase.text));
            return true;
          },
          [&](const token::ProviderValue& value) {
            // `words` is dereferenced unchecked, so a value token must carry its words by the time
            // it gets here.
            pieces_.add_all(*value.words);
            return true;
          },
          [&](const token::NumericDate& date) {
            // A date with dots is left whole and gets its style in `piece_at`.
            return date.parts.separator != '.' && add_digits(token);
          },
          [&](const token::ClockTime&) { return add_digits(token); },
          [&](const token::Timecode&) { return add_digits(token); },
          [&](const token::StringLiteral&) { return !is_annotated(index) && add_quoted(token); },
          [](const auto&) { return false; },
      },
      token);
}

/// "5/6/2024" and "10:30"
bool Highlighter::add_digits(const Token& date_or_time) {
  const std::string_view text = line_.slice(date_or_time.start, date_or_time.end);
  // Offsets here count bytes within `text`, unlike the token positions used to slice the line. For
  // "10:30" the colon at 2 closes "10" and moves this to 3, and the end of the text closes "30".
  std::size_t digits = 0;  // where those before the next sign begin
  for (std::size_t next = 0; next < text.size();) {
    const std::size_t here = next;
    const char32_t character = next_character(text, next);
    if (is_digit(character)) continue;
    // The check avoids an empty piece when two signs follow each other or the text begins with
    // one.
    if (digits < here) add(kNumber, text.substr(digits, here - digits));
    add(sign_style(character), text.substr(here, next - here));
    digits = next;
  }
  if (digits < text.size()) add(kNumber, text.substr(digits));
  return true;
}

// The two quotation marks become pieces of their own, each one character long. The token must hold
// both; for an empty text the middle piece is left out.
bool Highlighter::add_quoted(const Token& text) {
  add(kPlainWord, line_.slice(text.start, text.start + 1));
  if (text.end - text.start > 2) add(kPlainWord, line_.slice(text.start + 1, text.end - 1));
  add(kPlainWord, line_.slice(text.end - 1, text.end));
  return true;
}

/// An annotation of the parser keeps a token from beginning a longer piece, but not from becoming
/// part of one.
Piece Highlighter::piece_at(std::size_t index) const {
  const Token& token = tokens_[index];
  // These two tests come before the annotation and so override it.
  if (token.as<token::ProviderRecord>() != nullptr) return {{"dynamicPlace"}};
  if (token.as<token::NumericDate>() != nullptr) return {kDateComponents};  // "5.6.2024"
  // From here on the parser's opinion wins over anything that could be guessed from the text, and
  // the piece is this one token.
  if (is_annotated(index)) return {annotations_[index]};
  return visit_token(Overloaded{
                         [&](Symbol symbol) { return piece_at_sign(symbol, index); },
                         [&](const token::Number&) { return piece_at_number(index); },
                         [&](const token::Word& word) { return piece_at_word(word.text, index); },
                         [](const BasedInteger& integer) {
                           return Piece{kRadixStyles[static_cast<std::size_t>(integer.radix)]};
                         },
                         [](const Color&) { return Piece{{"color"}}; },
                         [](const token::CurrencyCode&) { return Piece{kUnit}; },
                         [](const token::StockTicker&) { return Piece{kUnit}; },
                         [](const token::SuperscriptExponent&) { return Piece{kPower}; },
                         [](const token::PerMille&) { return Piece{kPercentage}; },
                         [](const token::Datestamp&) { return Piece{kDate}; },
                         [](const auto&) { return Piece{kPlainWord}; },  // taken above
                     },
                     token);
}

/// "-5" at the start or after an operator is one number.
Piece Highlighter::piece_at_sign(Symbol symbol, std::size_t index) const {
  // In "2*-5" the minus follows an operator and touches the number, so "-5" is one piece of two
  // tokens. In "2-5" it follows a number, and in "- 5" a gap separates them, so both keep the
  // operator style.
  if ((symbol == Symbol::Plus || symbol == Symbol::Minus) &&
      (index == 0 || expects_operand(tokens_[index - 1]))) {
    const Token* number = glued_token(index + 1);
    if (number != nullptr && number->as<token::Number>() != nullptr) return {kNumber, 2};
  }
  // The table is indexed by the enum's value, so its rows must stay in the order of `Symbol`.
  return {kSymbolStyles[static_cast<std::size_t>(symbol)]};
}

Piece Highlighter::piece_at_number(std::size_t index) const {
  constexpr std::string_view kSuffixes[] = {"st", "nd", "rd", "th"};
  const auto is_next = [&](std::string_view text) { return word_is(index + 1, text); };
  // The suffix must touch the number: "5th" is one piece of two tokens, while in "5 th" the number
  // stands alone.
  const bool is_ordinal =
      glued_token(index + 1) != nullptr && std::ranges::any_of(kSuffixes, is_next);
  return is_ordinal ? Piece{kOrdinal, 2} : Piece{kNumber};
}

Piece Highlighter::piece_at_word(const std::string& word, std::size_t index) const {
  // The quotient is tried before the names, or "km" would be taken as a unit by itself and the
  // rest styled separately.
  if (is_unit_quotient(index)) return {kUnit, 3};
  // These two go straight to `word_style`, where they have rows of their own; a unit or place
  // spelled alike would otherwise take them.
  if (!is_one_of(word, {"am", "pm"})) {
    const Piece name = longest_name_at(index);
    // Zero tokens means that no name was found. Such a piece must not leave this method, as `run`
    // would stop advancing.
    if (name.tokens != 0) return name;
  }
  return {word_style(word, index)};
}

/// "km/h"
bool Highlighter::is_unit_quotient(std::size_t index) const {
  // All three tokens must touch, and the catalog must know the quotient as a whole. Otherwise the
  // slash is styled as a division.
  const Token* slash = glued_token(index + 1);
  return slash != nullptr && slash->is(Symbol::Slash) && glued_token(index + 2) != nullptr &&
         word(index + 2) != nullptr && find_unit(text_of(index, index + 2), measurement_system());
}

/// Of no tokens when the word begins no name of a unit, a place or the like.
Piece Highlighter::longest_name_at(std::size_t index) const {
  // The first word bounds the search: each catalog tells how many words its names beginning so can
  // have, and the largest bound counts.
  const std::string first = to_ascii_lower(text_of(index, index));
  const std::size_t place_words = max_place_name_words(first);
  const auto may_have = [&](std::size_t words) {
    return words <= kMostPhraseWords || words <= place_words ||
           words <= max_unit_name_words(first) || words <= substance_name_max_words(first);
  };
  Piece name{{}, 0};
  // A count without a match does not end the loop, since a longer name may still fit: "standard
  // deviation" is found even if "standard" means nothing. The last match is the longest and
  // replaces shorter ones.
  for (std::size_t count = 1; may_have(count); ++count) {
    const std::size_t last = index + count - 1;
    // This applies to the first word too, so "in" begins no name and falls through to `word_style`
    // instead of being read as inches.
    if (word(last) == nullptr || separates_names(word(last)->text)) break;
    if (count > 1 && tokens_[last].glued) break;
    const auto style = name_style(text_of(index, last), count > 1, count <= place_words);
    if (style) name = {*style, count};
  }
  if (place_words > 1) {
    // The loop above stops at a hyphen because it is not a word, so names with signs in them need
    // this second search. Its result must be longer than the name found so far and span more than
    // one token.
    const NamedPlace place = find_place_at(tokens_, index);  // "Port-au-Prince"
    if (place.tokens > std::max<std::size_t>(name.tokens, 1)) return {kPlace, place.tokens};
  }
  return name;
}

// The order decides between meanings: statistical phrases, then substances, places, and units
// last. The unit lookup gets the text as typed because case can matter there.
std::optional<Annotation> Highlighter::name_style(std::string_view text, bool several_words,
                                                  bool may_be_place) const {
  const bool has_capital = has_ascii_capital(text);
  // The lowered copy is made just when there is an ASCII capital. It needs a variable of its own,
  // since `lower` is merely a view and must not outlive the string.
  const std::string lowered = has_capital ? to_lower(text) : std::string();
  const std::string_view lower = has_capital ? lowered : text;
  if (const auto style = find_style(kPhraseStyles, lower)) return style;
  if (substance_density(lower)) return Annotation{"substance"};

  const Place* place = may_be_place ? find_place(text) : nullptr;
  // An airport counts as a place just when the text matches it as its IATA code.
  const bool is_place =
      place != nullptr && (place->kind != PlaceKind::Airport || is_iata_code_match(text, place));
  // "Pa" is pascals, "pa" the place.
  const bool rather_unit = !several_words && has_capital && find_unit_by_symbol(text);
  if (is_place && !rather_unit) return kPlace;

  if (find_unit(text, measurement_system())) return kUnit;
  if (several_words && currency_minor_unit_word(lower)) return kUnit;
  return std::nullopt;
}

Annotation Highlighter::word_style(const std::string& written, std::size_t index) const {
  const std::string lower = to_lower(written);
  // In "lap time", "unix time", "time span" and "time stamp" the word is part of a term and stays
  // plain. Elsewhere it gets its row in `kWordStyles`.
  if (lower == "time") {
    const bool follows_kind =
        index > 0 && (word_is(index - 1, "lap") || word_is(index - 1, "unix"));
    if (follows_kind || word_is(index + 1, "span") || word_is(index + 1, "stamp")) {
      return kPlainWord;
    }
  }
  // The table precedes the lookups below, so a listed word keeps its style even if it is also a
  // unit or a currency.
  if (const auto style = find_style(kWordStyles, lower)) return *style;
  if (month_from_english_name(lower)) return {"dateWord", "dateWordMonthOfYear"};
  if (weekday_from_name(lower) || is_special_day(lower)) return kDate;
  // The abbreviation is looked up as typed, unlike the neighbouring lookups, which take the
  // lowered word.
  if (lookup_zone_abbreviation(written)) return kPlace;
  // `name_style` has tried the spelling as typed; the lowered one gives a word in other capitals a
  // second chance.
  if (find_unit(lower, measurement_system())) return kUnit;
  // An alias for "cents" is not accepted as a unit here and goes on to the checks below.
  if (const auto currency = currency_alias_lookup(lower); currency && *currency != "cents") {
    return kUnit;
  }
  const CurrencyRates& rates = config_.currency_rates;
  // A three-letter code counts just when there is a rate for it, so the same word can be a unit or
  // plain depending on the configuration. "Satoshi" needs its own test, as its key is neither
  // three letters long nor in capitals.
  const bool is_code = written.size() == 3 && rates.contains(to_ascii_upper(written));
  const bool is_satoshi = lower == "satoshi" && rates.contains("Satoshi");
  return is_code || is_satoshi ? kUnit : kPlainWord;
}

}  // namespace

HighlightList highlight_tokens(std::string_view line, const Tokens& tokens,
                               const CalculatorConfig& config,
                               const std::vector<Annotation>& annotations) {
  // The highlighter is a temporary, which satisfies the rvalue `run` and keeps its references
  // within this one expression.
  return Highlighter(line, tokens, config, annotations).run();
}

}  // namespace calculator
