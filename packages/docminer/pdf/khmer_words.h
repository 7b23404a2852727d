#pragma once

#include <string>

namespace docminer {

/// Khmer has no blanks between words. People write U+200B there, which many programs don't print:
/// where a text has none, this puts it back, so that a search finds the words.
void divide_khmer_words(std::u16string& text);

}  // namespace docminer
