/*
 * Turns a line into tokens. A LineScan first decodes the line into characters and brings native
 * and full-width digits to ASCII. Then tokenize calls read_next until the end; it picks the
 * readers by the first character and tries them in a fixed order. A reader that returns true has
 * emitted a token or dropped characters and so moved the position; false means that the next one
 * may try. An error from a reader ends the whole line.
 */
#include "lexer/tokenizer.h"

#include <algorithm>

#include "lexer/color_literal.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// Replaces one character by one, so positions in the result are also positions in the decoded
// line.
std::u32string normalized_characters(std::string_view line, const LocaleProfile& locale) {
  std::u32string digits;
  if (locale.presentation_override) {
    digits = utf8_to_characters(locale.presentation_override->digits);
  }
  std::u32string characters = utf8_to_characters(line);
  for (char32_t& character : characters) {
    const std::size_t digit = digits.find(character);
    // A character that is not found gives npos, which is not below 10, and so does an empty
    // `digits`.
    if (digit < 10) {
      character = static_cast<char32_t>(U'0' + digit);
    } else if (character >= U'！' && character <= U'～') {
      // Full-width forms lie in the same order as ASCII from "!" to "~", so one offset serves them
      // all: "３" becomes "3".
      character -= U'！' - U'!';
    }
  }
  return characters;
}

// Direction marks and the emoji variation selector are invisible, so they are skipped like white
// space.
bool is_blank(char32_t character) {
  return is_white_space(character) || character == U'\u200E' || character == U'\u200F' ||
         character == U'\u061C' || character == U'\uFE0F';
}

/// "5. Mai" is "5 Mai".
bool drop_day_stop(LineScan& scan) {
  if (scan.at(scan.position) != U'.' || scan.last_as<token::Number>() == nullptr) return false;
  std::size_t start = scan.position + 1;
  while (is_white_space(scan.at(start))) ++start;
  std::size_t end = start;
  while (is_letter(scan.at(end))) ++end;
  // Only a month name after the stop lets it go. In "xyz. 5" no number comes before it, so the
  // stop stays and the line fails.
  if (end == start || !parse_month_name(scan.config.locale, scan.text(start, end))) return false;
  // Drops the stop alone; the white space and the month are read as usual afterwards.
  scan.drop_character();
  return true;
}

bool read_color(LineScan& scan) {
  if (!scan.config.color_detection) return false;
  const auto literal = scan_color_literal(scan.characters, scan.position);
  if (!literal) return false;
  scan.emit(literal->color, scan.position + literal->length);
  return true;
}

/// The first that applies decides.
Result<bool> read_next(LineScan& scan) {
  const char32_t first = scan.at(scan.position);
  if (is_ascii_digit(first)) {
    // Dates and times come first, since read_number would take the "2024" of "2024-03-05" as a
    // plain number.
    return TRY(read_date_or_time(scan)) || TRY(read_number(scan));
  }
  if (is_ascii_letter(first)) {
    // The word reader comes last because it would also take the letters of colours, currencies and
    // stocks.
    return read_color(scan) || read_currency(scan) || read_stock(scan) || read_word(scan);
  }
  if (is_blank(first)) {
    scan.drop_character();
    return true;
  }
  const bool is_point = first == U'.' || first == scan.config.locale.decimal_separator;
  // A point before a digit starts a number such as ".5", and must be tested before the stop of a
  // day is.
  if (is_point && is_ascii_digit(scan.at(scan.position + 1))) return read_number(scan);
  if (first >= 0x80) {
    return read_currency(scan) || read_word(scan) || TRY(read_quote(scan)) ||
           TRY(read_fraction(scan)) || TRY(read_superscript(scan)) || read_sign(scan) ||
           read_currency_sign(scan);
  }
  // Stocks come before the currency sign, or the "$" of "$AAPL" would be read as dollars.
  return read_sign(scan) || drop_day_stop(scan) || read_color(scan) || read_currency(scan) ||
         read_stock(scan) || TRY(read_quote(scan)) || read_currency_sign(scan);
}

}  // namespace

LineScan::LineScan(std::string_view line, const CalculatorConfig& config, AmbiguityChoices& choices)
    : line(line), config(config), choices(choices), all_ascii(is_ascii(line)) {
  // In an ASCII line each byte is a character, so decoding and normalizing can be left out.
  if (all_ascii) {
    storage_.assign(line.begin(), line.end());
  } else {
    const std::u32string normalized = normalized_characters(line, config.locale);
    storage_.assign(normalized.begin(), normalized.end());
  }
  characters = {storage_.data(), storage_.size()};
  // Few lines have more than 16 tokens. Those of a long line are never moved: room for one at each
  // character costs nothing until it is used.
  constexpr std::size_t kLong = 512;
  const std::size_t size = characters.size();
  tokens.reserve(size < kLong ? std::min(size, std::size_t{16}) : size);
}

std::string LineScan::text(std::size_t start, std::size_t end) const {
  // Bytes and characters agree only in an ASCII line. Otherwise the text comes from the normalized
  // characters, with digits already in ASCII.
  if (all_ascii) return std::string(line.substr(start, end - start));
  return characters_to_utf8(characters.substr(start, end - start));
}

Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config,
                        AmbiguityChoices& choices) {
  LineScan scan(line, config, choices);
  while (!scan.at_end()) {
    // False from read_next means that no reader knew the character; an error with its own message
    // is passed on by TRY.
    if (!TRY(read_next(scan))) return error_unrecognized(line);
  }
  // A line of blanks alone gets here without a token and counts as empty.
  if (scan.tokens.empty()) return error_empty();
  // A member of a local object is not moved by itself on return, so without std::move the vector
  // would be copied.
  return std::move(scan.tokens);
}

Result<Tokens> tokenize(std::string_view line, const CalculatorConfig& config) {
  AmbiguityChoices choices;
  return tokenize(line, config, choices);
}

}  // namespace calculator
