// A line while it is cut into tokens, and the recognisers that cut it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <absl/container/inlined_vector.h>

#include "calc_error.h"
#include "context/calculator_config.h"
#include "lexer/token.h"
#include "lexer/tokenizer.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {

class LineScan {
 public:
  LineScan(std::string_view line, const CalculatorConfig& config, AmbiguityChoices& choices);
  LineScan(const LineScan&) = delete;

  std::string_view line;
  const CalculatorConfig& config;
  AmbiguityChoices& choices;

  bool all_ascii;
  /// The line's characters one for one, with native and full-width digits and signs in ASCII.
  std::u32string_view characters;
  std::size_t position = 0;
  Tokens tokens;
  /// Nothing was skipped since the last token.
  bool glued = false;
  /// The tokens of the brackets that are open.
  absl::InlinedVector<std::uint32_t, 8> open_brackets;
  /// For each character whether it opens a bracket whose arguments have a blank between them; empty
  /// until that is asked.
  std::vector<bool> opens_spaced_arguments;
  /// Where the last list began ("sum of 1,2"), 0 for none, as far as the tokens were searched.
  std::size_t last_list = 0;
  std::size_t searched_for_lists = 0;

  bool at_end() const { return position >= characters.size(); }
  char32_t at(std::size_t index) const { return character_at(characters, index); }
  std::string text(std::size_t start, std::size_t end) const;

  template <class Payload>
  const Payload* last_as() const {
    return tokens.empty() ? nullptr : tokens.back().as<Payload>();
  }
  /// The next token is written directly against a number: "5km".
  bool after_number() const { return glued && last_as<token::Number>() != nullptr; }

  template <class Payload>
  void emit(Payload payload, std::size_t end) {
    tokens.emplace_back(std::move(payload), static_cast<std::uint32_t>(position),
                        static_cast<std::uint32_t>(end), glued);
    position = end;
    glued = true;
  }
  void drop_character() {
    ++position;
    glued = false;
  }

 private:
  absl::InlinedVector<char32_t, 64> storage_;  // most lines are short
};

/// The end of the digits that begin at `start`.
inline std::size_t end_of_digits(std::u32string_view characters, std::size_t start) {
  while (is_ascii_digit(character_at(characters, start))) ++start;
  return start;
}

/// Each takes what it recognises at the position and says whether that was anything.
bool read_currency(LineScan& scan);              // currency.cc
bool read_currency_sign(LineScan& scan);         // currency.cc
bool read_stock(LineScan& scan);                 // stocks.cc
Result<bool> read_date_or_time(LineScan& scan);  // dates.cc
Result<bool> read_number(LineScan& scan);        // numbers.cc
bool read_word(LineScan& scan);                  // words.cc
Result<bool> read_quote(LineScan& scan);         // punctuation.cc
Result<bool> read_fraction(LineScan& scan);      // punctuation.cc
Result<bool> read_superscript(LineScan& scan);   // punctuation.cc
bool read_sign(LineScan& scan);                  // punctuation.cc

}  // namespace calculator
