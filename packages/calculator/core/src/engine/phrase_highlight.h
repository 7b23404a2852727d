// Highlighting of questions about outside data, which are sentences rather than arithmetic.
#pragma once

#include <string_view>

#include "text/highlight.h"

namespace calculator {

/// Appends plain text, a word and a white space at a time.
void add_word_tokens(HighlightList& tokens, std::string_view text);
/// "rain in paris", with the place and the words for the weather marked.
HighlightList weather_phrase_tokens(std::string_view phrase, std::string_view place);
/// "time in Smallville"
HighlightList time_at_place_tokens(std::string_view phrase, std::string_view place);

}  // namespace calculator
