// The lexical units of a line.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"
#include "places/place.h"
#include "text/highlight.h"
#include "value/calc_value.h"

namespace calculator {

/// Tokens that carry nothing but their kind.
enum class Symbol : std::uint8_t {
  Plus,
  Minus,
  Multiply,
  Slash,
  Power,
  Exclamation,
  Percent,
  Question,
  OpenParen,
  CloseParen,
  Comma,
  Ampersand,
  Pipe,
  ShiftLeft,
  ShiftRight,
  Less,
  Greater,
  LessEqual,
  GreaterEqual,
  EqualEqual,
  NotEqual,
  Equals,
  Prime,        // feet, arc minutes
  DoublePrime,  // inches, arc seconds
  At,
};

namespace token {

struct Number {
  Decimal value;
  bool grouped = false;  // written with digit-group separators
  friend bool operator==(const Number&, const Number&) = default;
};
struct Word {
  std::string text;
  friend bool operator==(const Word&, const Word&) = default;
};
struct StringLiteral {
  std::string text;
  friend bool operator==(const StringLiteral&, const StringLiteral&) = default;
};
struct CurrencyCode {
  std::string code;
  friend bool operator==(const CurrencyCode&, const CurrencyCode&) = default;
};
struct StockTicker {
  std::string symbol;
  bool search = false;                     // a name to look for rather than a symbol
  std::shared_ptr<const CalcValue> quote;  // once fetched
  friend bool operator==(const StockTicker& a, const StockTicker& b) {
    return a.symbol == b.symbol && a.search == b.search &&
           (a.quote && b.quote ? *a.quote == *b.quote : a.quote == b.quote);
  }
};
/// Fetched data that stands in the line as a value, with the text it was fetched for.
struct ProviderTextValue {
  std::string text;
  std::shared_ptr<const CalcValue> value;
  friend bool operator==(const ProviderTextValue& a, const ProviderTextValue& b) {
    return a.text == b.text && *a.value == *b.value;
  }
};
/// Fetched data that stands in the line as a value, with its words as they are highlighted.
struct ProviderValue {
  std::shared_ptr<const CalcValue> value;
  std::shared_ptr<const HighlightList> words;
  friend bool operator==(const ProviderValue& a, const ProviderValue& b) {
    return *a.value == *b.value && a.words == b.words;
  }
};
/// A place that was resolved with fetched data.
struct ProviderRecord {
  std::shared_ptr<const FetchedPlace> place;
  friend bool operator==(const ProviderRecord& a, const ProviderRecord& b) {
    return *a.place == *b.place;
  }
};
struct SuperscriptExponent {
  std::int64_t exponent = 1;
  friend bool operator==(const SuperscriptExponent&, const SuperscriptExponent&) = default;
};
struct PerMille {
  std::uint32_t divisor = 1000;  // or 10000
  friend bool operator==(const PerMille&, const PerMille&) = default;
};
struct Datestamp {
  std::int64_t milliseconds = 0;  // since 1970
  friend bool operator==(const Datestamp&, const Datestamp&) = default;
};
struct ClockTime {
  Decimal seconds;
  int groups = 2;  // h:mm or h:mm:ss
  bool has_fraction = false;
  bool valid_clock = false;
  friend bool operator==(const ClockTime&, const ClockTime&) = default;
};
struct NumericDate {
  NumericDateParts parts;
  friend bool operator==(const NumericDate&, const NumericDate&) = default;
};
/// hh:mm:ss:ff
struct Timecode {
  std::uint64_t seconds = 0;
  std::uint64_t frames = 0;
  friend bool operator==(const Timecode&, const Timecode&) = default;
};

}  // namespace token

using TokenKind =
    std::variant<Symbol, token::Number, BasedInteger, token::Word, token::StringLiteral, Color,
                 token::CurrencyCode, token::StockTicker, token::ProviderTextValue,
                 token::ProviderValue, token::ProviderRecord, token::SuperscriptExponent,
                 token::PerMille, token::Datestamp, token::ClockTime, token::NumericDate,
                 token::Timecode>;

struct Token {
  TokenKind kind;
  /// Characters of the line, not bytes; `end` is one past the last.
  std::uint32_t start = 0;
  std::uint32_t end = 0;
  /// Nothing was skipped between this token and the one before it.
  bool glued = false;

  bool is(Symbol symbol) const {
    const Symbol* own = std::get_if<Symbol>(&kind);
    return own != nullptr && *own == symbol;
  }
  template <class Payload>
  const Payload* as() const {
    return std::get_if<Payload>(&kind);
  }
};
using Tokens = std::vector<Token>;

}  // namespace calculator
