// Highlighting of questions about outside data, which are sentences rather than arithmetic.
#pragma once

#include <string_view>

#include "text/json.h"

namespace calculator {

/// Appends plain text, a word and a white space at a time.
void add_word_tokens(Json& tokens, std::string_view text);
/// "rain in paris", with the place and the words for the weather marked.
Json weather_phrase_tokens(std::string_view phrase, std::string_view place);
/// "time in Smallville"
Json time_at_place_tokens(std::string_view phrase, std::string_view place);

}  // namespace calculator
