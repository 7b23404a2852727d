/*
 * Decodes and encodes UTF-8, sorts characters into classes and maps case, with ICU for what is not
 * ASCII. The inline functions of the header answer for ASCII and pass only characters from 0x80 on
 * to beyond_ascii. Loops over a text use next_character, which moves the byte index past what it
 * read, malformed bytes included, so they come to an end on any input.
 */
#include "text/unicode.h"

#include <unicode/bytestream.h>
#include <unicode/casemap.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf8.h>

#include "text/ascii.h"

namespace calculator {
namespace {

using CaseMapping = void(const char* locale, std::uint32_t options, icu::StringPiece text,
                         icu::ByteSink& sink, icu::Edits* edits, UErrorCode& status);

std::string map_case(std::string_view text, CaseMapping& map) {
  std::string result;
  icu::StringByteSink<std::string> sink(&result, static_cast<std::int32_t>(text.size()));
  UErrorCode status = U_ZERO_ERROR;
  // The empty locale stands for ICU's root rules, so the result doesn't depend on the system's
  // language: 'I' becomes 'i' even on a Turkish one.
  map("", 0, {text.data(), static_cast<std::int32_t>(text.size())}, sink, nullptr, status);
  return result;
}

}  // namespace

std::u32string utf8_to_characters(std::string_view text) {
  if (is_ascii(text)) return {text.begin(), text.end()};
  std::u32string characters;
  // A character takes at least one byte, so the byte count is enough room.
  characters.reserve(text.size());
  for (std::size_t i = 0; i < text.size();) characters += next_character(text, i);
  return characters;
}

std::string characters_to_utf8(std::u32string_view characters) {
  std::string text;
  text.reserve(characters.size());
  for (const char32_t character : characters) append_character(text, character);
  return text;
}

std::size_t count_characters(std::string_view text) {
  if (is_ascii(text)) return text.size();
  std::size_t count = 0;
  // Steps just as utf8_to_characters does, so the count equals the length of its result.
  for (std::size_t i = 0; i < text.size(); ++count) next_character(text, i);
  return count;
}

namespace beyond_ascii {

char32_t next_character(std::string_view text, std::size_t& index) {
  UChar32 character = 0;
  U8_NEXT_OR_FFFD(text.data(), index, text.size(), character);
  return static_cast<char32_t>(character);
}

bool is_white_space(char32_t character) { return u_isUWhiteSpace(static_cast<UChar32>(character)); }

bool is_letter(char32_t character) { return u_isUAlphabetic(static_cast<UChar32>(character)); }

bool is_cjk_letter(char32_t character) {
  UErrorCode status = U_ZERO_ERROR;
  switch (uscript_getScript(static_cast<UChar32>(character), &status)) {
    case USCRIPT_HAN:
    case USCRIPT_HIRAGANA:
    case USCRIPT_KATAKANA:
    case USCRIPT_HANGUL:
      // These scripts also hold signs that are no letters, such as the radical U+2E80, so the
      // script alone doesn't decide.
      return is_letter(character);
    default:
      return false;
  }
}

// The mask covers all number categories, not only decimal digits: '²' and '½' count too.
bool is_letter_or_digit(char32_t character) {
  return is_letter(character) ||
         (U_GET_GC_MASK(static_cast<UChar32>(character)) & U_GC_N_MASK) != 0;
}

bool is_sign_in_word(char32_t character) {
  constexpr std::u32string_view kJoinersAndStrokes = U"\u200C\u200D\u05F3\u05F4";
  // Variation selectors are marks by category, but they only choose how the character before them
  // is drawn, so they are kept out of words.
  const bool selects_variant = character >= 0xFE00 && character <= 0xFE0F;
  const bool is_mark =
      (U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_MN_MASK | U_GC_MC_MASK)) != 0;
  return (is_mark && !selects_variant) || kJoinersAndStrokes.contains(character);
}

// Maps one character to one. The overload for texts can lengthen them: there 'İ' becomes 'i' and a
// combining dot, here only 'i'.
char32_t to_lower(char32_t character) {
  return static_cast<char32_t>(u_tolower(static_cast<UChar32>(character)));
}

}  // namespace beyond_ascii

std::string to_lower(std::string_view text) {
  return is_ascii(text) ? to_ascii_lower(text) : map_case(text, icu::CaseMap::utf8ToLower);
}

std::string to_upper(std::string_view text) {
  return is_ascii(text) ? to_ascii_upper(text) : map_case(text, icu::CaseMap::utf8ToUpper);
}

std::size_t find_white_space(std::string_view text) {
  std::size_t next = 0;
  // `start` stays on the character being tested while `next` is already past it, so the byte
  // returned is where the white space begins.
  for (std::size_t start = 0; start < text.size(); start = next) {
    if (is_white_space(next_character(text, next))) return start;
  }
  return std::string_view::npos;
}

std::string_view trim_leading_white_space(std::string_view text) {
  std::size_t start = 0;
  // `start` catches up only after white space, as break skips that step. A text of nothing but
  // white space ends with `start` at its size and gives an empty view.
  for (std::size_t next = 0; next < text.size(); start = next) {
    if (!is_white_space(next_character(text, next))) break;
  }
  return text.substr(start);
}

std::string_view trim_white_space(std::string_view text) {
  text = trim_leading_white_space(text);
  auto end = static_cast<std::int32_t>(text.size());
  // The same walk from the end. For "a" and a no-break space, three bytes, `previous` goes to 1
  // and `end` follows; then 'a' stops the loop with `end` still 1, which keeps the 'a'.
  for (std::int32_t previous = end; end > 0; end = previous) {
    UChar32 character = 0;
    U8_PREV_OR_FFFD(text.data(), 0, previous, character);
    if (!is_white_space(static_cast<char32_t>(character))) break;
  }
  return text.substr(0, static_cast<std::size_t>(end));
}

}  // namespace calculator
