// Characters: UTF-8 to code points and back, and the few classes that the calculator asks for.
#pragma once

#include <string>
#include <string_view>

#include "base/utf8.h"
#include "text/ascii.h"

namespace calculator {

/// Bytes that are no UTF-8 become U+FFFD.
std::u32string utf8_to_characters(std::string_view text);
std::string characters_to_utf8(std::u32string_view characters);
std::size_t count_characters(std::string_view text);

/// U+0000 past the end, which belongs to no class.
constexpr char32_t character_at(std::u32string_view characters, std::size_t index) {
  return index < characters.size() ? characters[index] : U'\0';
}

/// What the functions below say of characters that are not ASCII.
namespace beyond_ascii {
char32_t next_character(std::string_view text, std::size_t& index);
bool is_white_space(char32_t character);
bool is_letter(char32_t character);
bool is_letter_or_digit(char32_t character);
bool is_cjk_letter(char32_t character);
bool is_sign_in_word(char32_t character);
char32_t to_lower(char32_t character);
}  // namespace beyond_ascii

/// Steps over the character that starts at the byte `index`.
inline char32_t next_character(std::string_view text, std::size_t& index) {
  const auto byte = static_cast<unsigned char>(text[index]);
  if (byte >= 0x80) return beyond_ascii::next_character(text, index);
  ++index;
  return byte;
}

/// The Unicode property White_Space.
inline bool is_white_space(char32_t character) {
  if (character >= 0x80) return beyond_ascii::is_white_space(character);
  return character == ' ' || (character >= 9 && character <= 13);
}
inline bool is_letter(char32_t character) {
  return character < 0x80 ? is_ascii_letter(character) : beyond_ascii::is_letter(character);
}
inline bool is_letter_or_digit(char32_t character) {
  if (character >= 0x80) return beyond_ascii::is_letter_or_digit(character);
  return is_ascii_letter(character) || is_ascii_digit(character);
}
/// Chinese, Japanese or Korean: words of these have few letters.
inline bool is_cjk_letter(char32_t character) {
  return character >= 0x80 && beyond_ascii::is_cjk_letter(character);
}
/// An accent that stands over the letter before it.
constexpr bool is_combining_mark(char32_t character) {
  return character >= 0x300 && character <= 0x36F;
}
/// What words hold besides letters and digits: accents, vowel killers ("मार्च"), the joiners inside
/// Persian words and the strokes of Hebrew abbreviations.
inline bool is_sign_in_word(char32_t character) {
  return character >= 0x80 && beyond_ascii::is_sign_in_word(character);
}

/// Full case mappings, not only of A to Z.
std::string to_lower(std::string_view text);
std::string to_upper(std::string_view text);
inline char32_t to_lower(char32_t character) {
  if (character >= 0x80) return beyond_ascii::to_lower(character);
  return character >= 'A' && character <= 'Z' ? character + 32 : character;
}

/// The byte at which the first white space begins, or `npos`.
std::size_t find_white_space(std::string_view text);
std::string_view trim_leading_white_space(std::string_view text);
std::string_view trim_white_space(std::string_view text);

}  // namespace calculator
