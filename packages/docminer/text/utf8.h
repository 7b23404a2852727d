// UTF-8 as files and paths hold it: not always valid.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "base/utf8.h"

namespace docminer {

/// No answer holds more text than this, in bytes.
inline constexpr std::size_t kLongestText = 16 << 20;

/// How many bytes from the start on are valid.
std::size_t valid_length(std::string_view bytes);

/// What is no UTF-8 becomes U+FFFD. Half a surrogate pair, as paths may hold it, becomes one.
std::string to_valid_utf8(std::string bytes);

/// Cuts a valid text so that no character is torn.
void cut_to(std::string& text, std::size_t most_bytes);

/// Without the white space at both ends.
std::string_view trimmed(std::string_view valid_text);

std::size_t count_characters(std::string_view valid_text);

}  // namespace docminer
