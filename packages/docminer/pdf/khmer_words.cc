/*
 * Finds word boundaries with ICU's dictionary for Khmer and rebuilds the text with a zero-width
 * space at those between two Khmer characters. If ICU can't make the iterator, the text stays as
 * it was.
 */
#include "docminer/pdf/khmer_words.h"

#include <algorithm>
#include <memory>

#include <unicode/brkiter.h>

namespace docminer {
namespace {

constexpr char16_t kNoWidth = u'\u200b';

bool is_khmer(char16_t unit) { return unit >= 0x1780 && unit < 0x1800; }

}  // namespace

void divide_khmer_words(std::u16string& text) {
  if (std::ranges::none_of(text, is_khmer) || text.find(kNoWidth) != text.npos) return;
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<icu::BreakIterator> words(
      icu::BreakIterator::createWordInstance(icu::Locale("km"), error));
  if (U_FAILURE(error)) return;
  const icu::UnicodeString whole(false, text.data(), static_cast<int>(text.size()));
  words->setText(whole);  // which it doesn't copy
  std::u16string divided;
  std::size_t start = 0;
  for (int end = words->next(); end != icu::BreakIterator::DONE; end = words->next()) {
    // The first word has nothing before it, so `start > 0` also guards the look back. Beside a
    // blank or a Latin letter nothing is added.
    if (start > 0 && is_khmer(text[start - 1]) && is_khmer(text[start])) divided += kNoWidth;
    divided.append(text, start, static_cast<std::size_t>(end) - start);
    start = static_cast<std::size_t>(end);
  }
  text = std::move(divided);
}

}  // namespace docminer
