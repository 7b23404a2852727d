// A line while it is cut into tokens, and the recognisers that cut it.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "calc_error.h"
#include "context/calculator_config.h"
#include "lexer/token.h"
#include "lexer/tokenizer.h"
#include "text/unicode.h"

namespace calculator {

struct LineScan {
  LineScan(std::string_view line, const CalculatorConfig& config, AmbiguityChoices& choices);

  std::string_view line;
  const CalculatorConfig& config;
  AmbiguityChoices& choices;

  /// The line's characters one for one, with native and full-width digits and signs in ASCII.
  std::u32string characters;
  std::size_t position = 0;
  Tokens tokens;
  /// Nothing was skipped since the last token.
  bool glued = false;
  /// For each open bracket whether a comma in it always separates arguments.
  std::vector<bool> argument_lists;

  bool at_end() const { return position >= characters.size(); }
  char32_t at(std::size_t index) const { return character_at(characters, index); }
  std::string text(std::size_t start, std::size_t end) const;

  template <class Payload>
  const Payload* last_as() const {
    return tokens.empty() ? nullptr : tokens.back().as<Payload>();
  }
  /// The next token is written directly against a number: "5km".
  bool after_number() const { return glued && last_as<token::Number>() != nullptr; }

  void emit(TokenKind kind, std::size_t end);
  void drop_character();
};

/// Takes what it recognises at the position and says whether that was anything.
using Recognizer = Result<bool> (*)(LineScan& scan);

Result<bool> read_currency(LineScan& scan);       // currency.cc
Result<bool> read_stock(LineScan& scan);          // stocks.cc
Result<bool> read_datestamp(LineScan& scan);      // dates.cc
Result<bool> read_numeric_date(LineScan& scan);   // dates.cc
Result<bool> read_clock_time(LineScan& scan);     // dates.cc
Result<bool> read_hour_h_minute(LineScan& scan);  // dates.cc
Result<bool> read_number(LineScan& scan);         // numbers.cc
Result<bool> read_word(LineScan& scan);           // words.cc
Result<bool> read_quote(LineScan& scan);          // punctuation.cc
Result<bool> read_fraction(LineScan& scan);       // punctuation.cc
Result<bool> read_superscript(LineScan& scan);    // punctuation.cc
Result<bool> read_sign(LineScan& scan);           // punctuation.cc

}  // namespace calculator
