// The lexical units of a line.
#pragma once

#include <cstdint>
#include <memory>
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
};
struct Word {
  std::string text;
};
struct StringLiteral {
  std::string text;
};
struct CurrencyCode {
  std::string code;
};
struct StockTicker {
  std::string symbol;
  bool search = false;                     // a name to look for rather than a symbol
  std::shared_ptr<const CalcValue> quote;  // once fetched
};
/// Fetched data that stands in the line as a value, with the text it was fetched for.
struct ProviderTextValue {
  std::string text;
  std::shared_ptr<const CalcValue> value;
};
/// Fetched data that stands in the line as a value, with its words as they are highlighted.
struct ProviderValue {
  std::shared_ptr<const CalcValue> value;
  std::shared_ptr<const HighlightList> words;
};
/// A place that was resolved with fetched data.
struct ProviderRecord {
  std::shared_ptr<const FetchedPlace> place;
};
struct SuperscriptExponent {
  std::int64_t exponent = 1;
};
struct PerMille {
  std::uint32_t divisor = 1000;  // or 10000
};
struct Datestamp {
  std::int64_t milliseconds = 0;  // since 1970
};
struct ClockTime {
  Decimal seconds;
  int groups = 2;  // h:mm or h:mm:ss
  bool has_fraction = false;
  bool valid_clock = false;
};
struct NumericDate {
  NumericDateParts parts;
};
/// hh:mm:ss:ff
struct Timecode {
  std::uint64_t seconds = 0;
  std::uint64_t frames = 0;
};

}  // namespace token

/// A payload outside of its token. Every token takes the room of the largest kind and a line may
/// have thousands, so the kinds that are larger than a word are kept so.
template <class Payload>
class Boxed {
 public:
  Boxed(Payload payload) : payload_(std::make_shared<const Payload>(std::move(payload))) {}
  const Payload& operator*() const { return *payload_; }

 private:
  std::shared_ptr<const Payload> payload_;
};
template <class Payload>
inline constexpr bool is_boxed = sizeof(Payload) > sizeof(token::Word) ||
                                 alignof(Payload) > alignof(token::Word);

using TokenKind =
    std::variant<Symbol, token::Number, Boxed<BasedInteger>, token::Word, token::StringLiteral,
                 Boxed<Color>, token::CurrencyCode, Boxed<token::StockTicker>,
                 Boxed<token::ProviderTextValue>, token::ProviderValue, token::ProviderRecord,
                 token::SuperscriptExponent, token::PerMille, token::Datestamp, token::ClockTime,
                 token::NumericDate, token::Timecode>;

struct Token {
  [[no_unique_address]] TokenKind kind;  // the members below lie in its padding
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
    if constexpr (is_boxed<Payload>) {
      const auto* boxed = std::get_if<Boxed<Payload>>(&kind);
      return boxed == nullptr ? nullptr : &**boxed;
    } else {
      return std::get_if<Payload>(&kind);
    }
  }
};
static_assert(sizeof(Token) == 48);
using Tokens = std::vector<Token>;

/// Calls the visitor with the payload, whether it is boxed or not.
template <class Visitor>
decltype(auto) visit_token(const Visitor& visitor, const Token& token) {
  return std::visit(Overloaded{
                        [&]<class Payload>(const Boxed<Payload>& boxed) { return visitor(*boxed); },
                        [&](const auto& payload) { return visitor(payload); },
                    },
                    token.kind);
}

}  // namespace calculator
