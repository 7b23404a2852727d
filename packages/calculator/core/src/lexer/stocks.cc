/*
 * Reads stocks from a line in two forms: a ticker symbol of ASCII letters and digits, or a name of
 * several words that stops before arithmetic. read_stock is the entry for the tokenizer and does
 * nothing unless stock lookup is configured. It takes "$" or the word "stock" as the start, has
 * the text read by parse_stock_expression or scan_ticker_symbol, and emits one ticker token. The
 * helpers work on character positions and return the start position itself where nothing fits, so
 * callers compare the two to detect failure.
 */
#include "lexer/stocks.h"

#include <algorithm>

#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {
namespace {

// Counts the part before a suffix such as ".B"; the suffix has its own limit.
constexpr std::size_t kMaxSymbolLength = 10;
constexpr std::size_t kMaxSuffixLetters = 4;
// Counts characters of the line, with the white space between the words.
constexpr std::size_t kMaxNameLength = 48;
constexpr int kMaxNameWords = 6;

bool is_ascii_letter_or_digit(char32_t character) {
  return is_ascii_letter(character) || is_ascii_digit(character);
}

/// Such a character directly after a symbol or name makes it something else.
bool continues_word(char32_t character) {
  return is_letter_or_digit(character) || character == U'_';
}

std::size_t end_of_white_space(std::u32string_view characters, std::size_t start) {
  while (is_white_space(character_at(characters, start))) ++start;
  return start;
}

/// The end of ".B" or "-A": a separator and one to four letters. `start` where there is none.
std::size_t end_of_suffix(std::u32string_view characters, std::size_t start) {
  // The caller has checked that a separator stands at `start`, so the letters begin one after it.
  std::size_t end = start + 1;
  while (is_ascii_letter(character_at(characters, end))) ++end;
  const std::size_t letters = end - start - 1;
  // A letter or digit after the run rejects the whole suffix instead of cutting it: "BRK.BERKS"
  // and "BRK.B2" both give "BRK".
  const bool is_suffix = letters >= 1 && letters <= kMaxSuffixLetters &&
                         !is_letter_or_digit(character_at(characters, end));
  return is_suffix ? end : start;
}

/// A run of letters in which single signs may stand between two letters ("l'oréal"), or a lone "&".
std::size_t end_of_name_word(std::u32string_view characters, std::size_t start) {
  constexpr std::u32string_view kInnerSigns = U"&'-.’";
  // Lets "johnson & johnson" be three words. Without white space after it, the sign does not start
  // a word.
  if (character_at(characters, start) == U'&' &&
      is_white_space(character_at(characters, start + 1))) {
    return start + 1;
  }
  std::size_t end = start;
  while (is_letter(character_at(characters, end))) {
    ++end;
    // A sign is taken only when a letter follows, so a word ends in a letter and a full stop or
    // hyphen after it stays outside.
    if (kInnerSigns.find(character_at(characters, end)) != std::u32string_view::npos &&
        is_letter(character_at(characters, end + 1))) {
      ++end;
    }
  }
  return end;
}

std::string lower_case_text(std::u32string_view characters, std::size_t start, std::size_t end) {
  return to_lower(characters_to_utf8(characters.substr(start, end - start)));
}

/// A word of arithmetic: a name ends before it.
struct EndingWord {
  std::string_view word;
  std::string_view next;  // only before this word; empty: always
};
constexpr EndingWord kEndingWords[] = {
    {"in", ""},       {"to", ""},        {"as", ""},           {"mod", ""},
    {"plus", ""},     {"over", ""},      {"minus", ""},        {"times", ""},
    {"raised", "to"}, {"divided", "by"}, {"multiplied", "by"},
};

// Tells whether the word from `start` to `end` belongs to the arithmetic after a name. It compares
// in lower case, so "IN" ends a name as "in" does.
bool ends_name(std::u32string_view characters, std::size_t start, std::size_t end) {
  const std::string word = lower_case_text(characters, start, end);
  const std::size_t next = end_of_white_space(characters, end);
  // "space x (2)" is SPACE times 2, while in "space  x" no operand follows and the x belongs to
  // the name.
  if (word == "x") {  // a multiplication when an operand follows
    constexpr std::u32string_view kOperandStarts = U"0123456789$(+-.";
    return next > end &&
           kOperandStarts.find(character_at(characters, next)) != std::u32string_view::npos;
  }
  const auto* ending = std::ranges::find(kEndingWords, word, &EndingWord::word);
  if (ending == std::end(kEndingWords)) return false;
  if (ending->next.empty()) return true;
  std::size_t next_end = next;
  while (is_letter(character_at(characters, next_end))) ++next_end;
  // "raised" ends the name only when "to" comes next; "apple inc raised" alone keeps all three
  // words.
  return next > end && lower_case_text(characters, next, next_end) == ending->next;
}

/// The words in capitals with single spaces between them.
std::string name_text(std::u32string_view name) {
  std::u32string text;
  for (std::size_t i = 0; i < name.size(); ++i) {
    if (!is_white_space(name[i])) {
      text += name[i];
    } else if (!is_white_space(name[i + 1])) {
      // The last character of a run of white space gives the one space. A name ends in a letter or
      // "&", so i + 1 stays inside it.
      text += U' ';
    }
  }
  return to_upper(characters_to_utf8(text));
}

}  // namespace

std::optional<StockReference> scan_ticker_symbol(std::u32string_view characters,
                                                 std::size_t start) {
  std::size_t end = start;
  bool digits_only = true;
  for (;; ++end) {
    const char32_t character = character_at(characters, end);
    // "&" joins only between two letters or digits: "AT&T" is one symbol, "A& B" gives "A" and
    // "&T" gives nothing.
    const bool joins = character == U'&' && end > start &&
                       is_ascii_letter_or_digit(character_at(characters, end + 1));
    if (!joins && !is_ascii_letter_or_digit(character)) break;
    digits_only = digits_only && is_ascii_digit(character);
  }
  if (end == start || end - start > kMaxSymbolLength) return std::nullopt;

  const char32_t separator = character_at(characters, end);
  if (separator == U'-' || separator == U'.') {
    const std::size_t suffix_end = end_of_suffix(characters, end);
    if (suffix_end > end) {
      digits_only = false;
      end = suffix_end;
      // A second suffix must begin with a full stop, and there is no third: "RDS-A.L" is read
      // whole, "VOD.L.X.Y" stops after "VOD.L.X".
      if (character_at(characters, end) == U'.') end = end_of_suffix(characters, end);
    }
  }
  // Digits alone are a number, not a symbol, but "1234.T" passes because its suffix cleared the
  // flag.
  if (digits_only || continues_word(character_at(characters, end))) return std::nullopt;
  const std::string text = characters_to_utf8(characters.substr(start, end - start));
  return StockReference{to_ascii_upper(text), end};
}

std::optional<StockReference> parse_stock_expression(std::u32string_view characters,
                                                     std::size_t start, int max_words) {
  int words = 0;
  std::size_t name_end = start;
  for (; words < max_words; ++words) {
    const std::size_t word = words == 0 ? start : end_of_white_space(characters, name_end);
    const std::size_t word_end = end_of_name_word(characters, word);
    if (word_end == word || continues_word(character_at(characters, word_end))) break;
    // The first word is exempt, so a stock may be called "x". Later words need white space before
    // them and must not start the arithmetic.
    if (words > 0 && (word == name_end || ends_name(characters, word, word_end))) break;
    name_end = word_end;
  }

  auto symbol = scan_ticker_symbol(characters, start);
  // The symbol wins when no name word was read, as in "3m", or when it covers the whole one-word
  // name. In "l’oréal" the symbol "L" ends too early, so the name is used.
  if (symbol && (words == 0 || (words == 1 && symbol->end == name_end))) return symbol;
  if (words == 0 || name_end - start > kMaxNameLength) return std::nullopt;
  return StockReference{name_text(characters.substr(start, name_end - start)), name_end, true};
}

bool read_stock(LineScan& scan) {
  if (!scan.config.stock_lookup) return false;
  const std::u32string_view characters = scan.characters;
  const std::size_t start = scan.position;
  std::optional<StockReference> stock;
  if (scan.at(start) == U'$') {
    // Without a letter right after the "$" this is left to the currency readers, as in "$5".
    if (!is_letter(scan.at(start + 1))) return false;
    stock = scan_ticker_symbol(characters, start + 1);
    // "nestlé" is no symbol because of the é, so it is tried as a name of one word.
    if (!stock) stock = parse_stock_expression(characters, start + 1, 1);
    if (!stock) return false;
    auto name = parse_stock_expression(characters, start + 1, kMaxNameWords);
    // take_other_reading counts a place each time it is called, so it comes last: only a name that
    // differs from the first reading is an ambiguity.
    if (name && name != stock && scan.choices.take_other_reading()) stock = std::move(name);
  } else {
    constexpr std::size_t kKeywordLength = std::string_view("stock").size();
    const std::size_t keyword_end = start + kKeywordLength;
    const std::size_t name = end_of_white_space(characters, keyword_end);
    // White space must follow the keyword, so "stocks" or a bare "stock" falls through to the
    // other readers.
    if (name == keyword_end || lower_case_text(characters, start, keyword_end) != "stock") {
      return false;
    }
    stock = parse_stock_expression(characters, name, kMaxNameWords);
    if (!stock) return false;
    // After the keyword even a single word that could be a symbol is looked for as a name.
    stock->search = true;
  }
  scan.emit(token::StockTicker{std::move(stock->text), stock->search, nullptr}, stock->end);
  return true;
}

}  // namespace calculator
