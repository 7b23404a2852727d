// Texts are UTF-8. What comes from files, paths and strangers needn't be.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include <unicode/utf8.h>

/// How many bytes from the start on are valid: no surrogates, no longer forms than needed, nothing
/// above U+10FFFF.
std::size_t valid_length(std::string_view bytes);
inline bool is_utf8(std::string_view bytes) { return valid_length(bytes) == bytes.size(); }

/// What is no UTF-8 becomes U+FFFD. Half a surrogate pair, as paths may hold it, becomes one.
std::string to_valid_utf8(std::string bytes);

/// Cuts a valid text so that no character is torn.
void cut_to(std::string& text, std::size_t most_bytes);

std::size_t count_characters(std::string_view valid_text);

/// Also half a surrogate pair, which is no UTF-8 then: only paths may hold it.
inline void append_character(std::string& text, char32_t character) {
  char bytes[U8_MAX_LENGTH];
  std::size_t length = 0;
  U8_APPEND_UNSAFE(bytes, length, character);
  text.append(bytes, length);
}
