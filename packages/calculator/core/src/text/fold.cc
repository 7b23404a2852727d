/*
 * Folds text to lower-case letters without accents by looking characters up in a table that is
 * built and sorted at compile time. Characters from 0x80 on come here through the inline
 * append_folded of the header, which deals with ASCII itself. What has no row is appended in lower
 * case as it is, so a Greek 'ά' keeps its accent.
 */
#include "text/fold.h"

#include <algorithm>
#include <array>

namespace calculator {
namespace {

struct Folding {
  std::u32string_view letters;
  std::string_view folded;
};

// Letters that are only told apart by their accents, and those that are written with two letters
// where a keyboard lacks them.
constexpr Folding kFoldings[] = {
    {U"àáâãäåāăąǎạảấầẩẫậắằẳẵặ", "a"},
    {U"æ", "ae"},
    {U"çćĉċč", "c"},
    {U"ðďđ", "d"},
    {U"èéêëēĕėęěẹẻẽếềểễệ", "e"},
    {U"ĝğġģ", "g"},
    {U"ĥħ", "h"},
    {U"ìíîïĩīĭįıǐỉị", "i"},
    {U"ĵ", "j"},
    {U"ķ", "k"},
    {U"ĺļľŀł", "l"},
    {U"ñńņň", "n"},
    {U"òóôõöøōŏőơǒọỏốồổỗộớờởỡợ", "o"},
    {U"œ", "oe"},
    {U"ŕŗř", "r"},
    {U"śŝşšș", "s"},
    {U"ß", "ss"},
    {U"ţťŧț", "t"},
    {U"þ", "th"},
    {U"ùúûüũūŭůűųưǔụủứừửữự", "u"},
    {U"ŵ", "w"},
    {U"ýÿŷỳỵỷỹ", "y"},
    {U"źżž", "z"},
};

struct FoldedLetter {
  char32_t letter;
  std::string_view folded;
};
constexpr std::size_t kLetterCount = [] {
  std::size_t count = 0;
  for (const Folding& folding : kFoldings) count += folding.letters.size();
  return count;
}();
// One row for each letter, sorted by code point because the look-up is a binary search. The
// letters in kFoldings may therefore stand in any order.
constexpr auto kLetters = [] {
  std::array<FoldedLetter, kLetterCount> letters{};
  auto next = letters.begin();
  for (const Folding& folding : kFoldings) {
    for (const char32_t letter : folding.letters) *next++ = {letter, folding.folded};
  }
  std::ranges::sort(letters, {}, &FoldedLetter::letter);
  return letters;
}();

}  // namespace

void beyond_ascii::append_folded(std::string& text, char32_t character) {
  const char32_t lower = to_lower(character);
  // Drops an accent that comes as a character of its own, so 'e' followed by U+0301 gives "e" just
  // as 'é' does.
  if (is_combining_mark(lower)) return;
  const auto* row = std::ranges::lower_bound(kLetters, lower, {}, &FoldedLetter::letter);
  if (row != kLetters.end() && row->letter == lower) {
    text += row->folded;
  } else {
    append_character(text, lower);
  }
}

std::string fold_place_name(std::string_view text) {
  std::string folded;
  folded.reserve(text.size());
  for (const char32_t character : utf8_to_characters(text)) append_folded(folded, character);
  return folded;
}

}  // namespace calculator
