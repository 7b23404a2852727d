#include "lexer/tokenizer.h"

#include <algorithm>
#include <utility>

#include "lexer/color_literal.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

std::u32string normalized_characters(std::string_view line, const LocaleProfile& locale) {
  std::u32string digits;
  if (locale.presentation_override) {
    digits = utf8_to_characters(locale.presentation_override->digits);
  }
  std::u32string characters = utf8_to_characters(line);
  for (char32_t& character : characters) {
    const std::size_t digit = digits.find(character);
    if (digit < 10) {
      character = static_cast<char32_t>(U'0' + digit);
    } else if (character >= U'！' && character <= U'～') {
      character -= U'！' - U'!';
    }
  }
  return characters;
}

Result<bool> skip_blank(LineScan& scan) {
  const char32_t character = scan.at(scan.position);
  const bool invisible_mark = character == U'\u200E' || character == U'\u200F' ||
                              character == U'\u061C' || character == U'\uFE0F';
  if (!invisible_mark && !is_white_space(character)) return false;
  scan.drop_character();
  return true;
}

/// "5. Mai" is "5 Mai".
Result<bool> drop_day_stop(LineScan& scan) {
  if (scan.at(scan.position) != U'.' || scan.last_as<token::Number>() == nullptr) return false;
  std::size_t start = scan.position + 1;
  while (is_white_space(scan.at(start))) ++start;
  std::size_t end = start;
  while (is_letter(scan.at(end))) ++end;
  if (end == start || !parse_month_name(scan.config.locale, scan.text(start, end))) return false;
  scan.drop_character();
  return true;
}

Result<bool> read_color(LineScan& scan) {
  if (!scan.config.color_detection) return false;
  const auto literal = scan_color_literal(scan.characters, scan.position);
  if (!literal) return false;
  scan.emit(literal->color, scan.position + literal->length);
  return true;
}

enum Beginning : std::uint8_t { kBlank = 1, kDigit = 2, kLetter = 4, kSign = 8, kForeign = 16 };
constexpr unsigned kAnything = 31;

Beginning beginning_of(char32_t character) {
  if (character >= 0x80) return kForeign;
  if (is_ascii_digit(character)) return kDigit;
  if (is_ascii_letter(character)) return kLetter;
  return is_white_space(character) ? kBlank : kSign;
}

struct Recognition {
  Recognizer recognize;
  unsigned beginnings;  // others are ruled out at once
};
/// At each position the first that applies decides.
constexpr Recognition kRecognitions[] = {
    {skip_blank, kBlank | kForeign},
    {drop_day_stop, kSign},
    {read_color, kAnything},
    {read_currency, kAnything},
    {read_stock, kAnything},
    {read_datestamp, kDigit},
    {read_numeric_date, kDigit},
    {read_clock_time, kDigit},
    {read_hour_h_minute, kDigit},
    {read_number, kDigit | kSign | kForeign},
    {read_word, kLetter | kForeign},
    {read_quote, kSign | kForeign},
    {read_fraction, kForeign},
    {read_superscript, kForeign},
    {read_sign, kSign | kForeign},
};

Result<bool> recognize_next(LineScan& scan) {
  const Beginning beginning = beginning_of(scan.at(scan.position));
  for (const auto& [recognize, beginnings] : kRecognitions) {
    if ((beginnings & beginning) != 0 && TRY(recognize(scan))) return true;
  }
  return false;
}

}  // namespace

LineScan::LineScan(std::string_view line, const CalculatorConfig& config, AmbiguityChoices& choices)
    : line(line),
      config(config),
      choices(choices),
      characters(normalized_characters(line, config.locale)) {
  tokens.reserve(std::min(characters.size(), std::size_t{12}));  // as most lines have
}

std::string LineScan::text(std::size_t start, std::size_t end) const {
  return characters_to_utf8(std::u32string_view(characters).substr(start, end - start));
}

void LineScan::emit(TokenKind kind, std::size_t end) {
  tokens.push_back({std::move(kind), static_cast<std::uint32_t>(position),
                    static_cast<std::uint32_t>(end), glued});
  position = end;
  glued = true;
}

void LineScan::drop_character() {
  ++position;
  glued = false;
}

Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config,
                        AmbiguityChoices& choices) {
  LineScan scan(line, config, choices);
  while (!scan.at_end()) {
    if (!TRY(recognize_next(scan))) return error_unrecognized(line);
  }
  if (scan.tokens.empty()) return error_empty();
  return std::move(scan.tokens);
}

Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config) {
  AmbiguityChoices choices;
  return tokenize(line, config, choices);
}

}  // namespace calculator
