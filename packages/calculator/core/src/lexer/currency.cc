// Currencies that are no plain words: "$", "kr", "US$", "australian dollars".
#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <tuple>
#include <vector>

#include <absl/container/flat_hash_map.h>

#include "lexer/currency_symbols.h"
#include "lexer/line_scan.h"
#include "text/ascii.h"
#include "text/unicode.h"
#include "text/words.h"
#include "units/money.h"

namespace calculator {
namespace {

/// A name stands for its currency whatever its case and accents. A symbol counts only as written,
/// and the locale decides what it means.
struct CurrencyText {
  std::u32string folded;  // lower case, any white space as one space
  std::string_view code;  // of a name; empty for a symbol
  std::string_view text;
};

bool continues_word(char32_t character) {
  return is_letter(character) || is_combining_mark(character) || character == U'_';
}

char32_t fold(char32_t character) { return is_white_space(character) ? U' ' : to_lower(character); }

/// The word with which a text begins as a number: five bits for each of its first twelve letters,
/// without accents that stand apart; 0 for signs and for other scripts.
std::uint64_t first_word(std::u32string_view text) {
  std::uint64_t word = 0;
  for (const char32_t character : text) {
    const char32_t letter = character < 0x80 ? character : to_lower(character);
    if (is_ascii_letter(letter)) {
      word = word * 32 + letter % 32;
      if (word >> 55 != 0) break;
    } else if (word == 0 || !is_combining_mark(letter)) {
      break;
    }
  }
  return word;
}

/// By their first word; those with the same one stand in the order of their letters.
using CurrencyTexts = absl::flat_hash_map<std::uint64_t, std::vector<CurrencyText>>;

CurrencyTexts make_currency_texts() {
  CurrencyTexts texts;
  const auto add = [&texts](std::string_view text, std::string_view code) {
    std::u32string folded = utf8_to_characters(text);
    const bool plain_word = std::ranges::all_of(folded, is_letter);
    if (!code.empty() && plain_word) return;  // the parser reads those
    std::ranges::transform(folded, folded.begin(), fold);
    std::vector<CurrencyText>& alike = texts[first_word(folded)];
    alike.push_back({std::move(folded), code, text});
  };
  for (const CurrencyAlias& alias : currency_aliases()) add(alias.name, alias.code);
  for (const std::string_view symbol : currency_symbols()) add(symbol, {});
  for (auto& [word, alike] : texts) {
    std::ranges::sort(alike, {},
                      [](const CurrencyText& text) { return std::tie(text.folded, text.text); });
  }
  return texts;
}

/// Whether the line has exactly these characters, with any white space for white space.
bool stands_as_written(const LineScan& scan, std::string_view symbol) {
  std::size_t position = scan.position;
  for (const char32_t character : utf8_to_characters(symbol)) {
    if (!is_white_space(character)) {
      if (scan.at(position++) != character) return false;
    } else {
      while (is_white_space(scan.at(position))) ++position;
    }
  }
  return true;
}

std::string_view code_of(const LineScan& scan, const CurrencyText& text) {
  if (!text.code.empty()) return text.code;
  if (!stands_as_written(scan, text.text)) return {};
  return currency_of_symbol(text.text, scan.config.locale);
}

/// No money is squared: "1500 Sq Ft", "Ft²" and "Ft^2" are feet.
bool is_area_or_volume(const LineScan& scan, std::size_t end) {
  const char32_t next = scan.at(end);
  const auto* before = scan.last_as<token::Word>();
  return next == U'²' || next == U'³' || next == U'^' ||
         (before && is_one_of(to_ascii_lower(before->text), {"sq", "square", "cu", "cubic"}));
}

/// '$' and its like where they are no part of a currency's name or sign: "$abc".
std::string_view currency_of_sign(char32_t sign, const LocaleProfile& locale) {
  switch (sign) {
    case U'$':
      return "USD";
    case U'€':
      return "EUR";
    case U'£':
      return "GBP";
    case U'¥':
    case U'￥':
      return locale.currency_code == "CNY" ? "CNY" : "JPY";
    default:
      return {};
  }
}

}  // namespace

/// The longest text that has a meaning wins. Of the texts with the same first word, those that
/// agree with the line so far are always a stretch.
bool read_currency(LineScan& scan) {
  static const CurrencyTexts kTexts = make_currency_texts();
  const auto alike = kTexts.find(first_word(scan.characters.substr(scan.position)));
  if (alike == kTexts.end()) return false;

  std::string_view code;
  bool is_symbol = false;
  std::size_t code_end = 0;
  std::span<const CurrencyText> candidates = alike->second;
  std::size_t end = scan.position;
  for (std::size_t length = 0;; ++length) {
    const char32_t character = fold(scan.at(end));
    const auto agreeing = std::ranges::equal_range(
        candidates, character, {},
        [length](const CurrencyText& text) { return text.folded[length]; });
    if (agreeing.empty()) break;
    candidates = {agreeing.begin(), agreeing.end()};
    ++end;
    if (character == U' ') {
      while (is_white_space(scan.at(end))) ++end;
    }
    std::size_t marks_end = end;
    while (is_combining_mark(scan.at(marks_end))) ++marks_end;

    // Those that end here stand first.
    bool found = false;
    while (!candidates.empty() && candidates.front().folded.size() == length + 1) {
      const CurrencyText& text = candidates.front();
      candidates = candidates.subspan(1);
      const std::size_t text_end = text.code.empty() ? end : marks_end;
      if (found || continues_word(scan.at(text_end))) continue;
      const std::string_view meaning = code_of(scan, text);
      if (meaning.empty()) continue;
      found = true;
      is_symbol = text.code.empty();
      code = meaning;
      code_end = text_end;
    }
    end = marks_end;
  }
  if (code.empty() || is_area_or_volume(scan, code_end)) return false;
  // The point of an abbreviation: "Rs.500".
  if (is_symbol && is_letter(scan.at(code_end - 1)) && scan.at(code_end) == U'.') ++code_end;
  scan.emit(token::CurrencyCode{std::string(code)}, code_end);
  return true;
}

bool read_currency_sign(LineScan& scan) {
  const std::string_view code = currency_of_sign(scan.at(scan.position), scan.config.locale);
  if (code.empty()) return false;
  scan.emit(token::CurrencyCode{std::string(code)}, scan.position + 1);
  return true;
}

}  // namespace calculator
