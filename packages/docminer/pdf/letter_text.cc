/*
 * Turns a font's signs into UTF-16: the font's table to Unicode is asked first, then its table by
 * sign, and what neither knows becomes U+FFFD. Forms that nobody types are then replaced by usual
 * letters. Strings that the library gives as UTF-8 are converted here, too.
 */
#include "docminer/pdf/letter_text.h"

#include <algorithm>

#include <unicode/normalizer2.h>

#include "base/utf16.h"

namespace docminer {
namespace {

constexpr int kUnknown = 0xFFFD;

bool is_control(int character) {
  return character < ' ' || (character >= 0x7F && character < 0xA0);
}

/// Radicals, ligatures and the forms that letters take within a word: they look like ordinary
/// letters, and nobody types them.
bool is_form(char16_t unit) {
  // The last range stops before U+FEFF, the byte order mark.
  return (unit >= 0x2E80 && unit < 0x2FE0) || (unit >= 0xF900 && unit < 0xFE00) ||
         (unit >= 0xFE70 && unit < 0xFEFF);
}

// One unit may become several: the ligature U+FB01 turns into "fi".
std::u16string with_usual_letters(const std::u16string& text) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::UnicodeString usual = icu::Normalizer2::getNFKCInstance(error)->normalize(
      icu::UnicodeString(text.data(), static_cast<int>(text.size())), error);
  return {usual.getBuffer(), static_cast<std::size_t>(usual.length())};
}

}  // namespace

std::u16string letter_text(const pdf_font_desc& font, int sign) {
  int characters[PDF_MRANGE_CAP];
  int count = font.to_unicode ? pdf_lookup_cmap_full(font.to_unicode, sign, characters) : 0;
  // Has to come before the test for control characters, which would discard a tab.
  if (count == 1 && characters[0] >= '\t' && characters[0] <= '\r') return u" ";
  // From here on there is at least one character, so a letter's text isn't left empty.
  if (count == 0 || (count == 1 && is_control(characters[0]))) {
    const auto at = static_cast<std::size_t>(sign);
    characters[0] = at < font.cid_to_ucs_len ? font.cid_to_ucs[at] : 0;
    count = 1;
  }
  std::u16string text;
  for (int i = 0; i < count; ++i) {
    append_character(text, static_cast<char32_t>(characters[i] > 0 ? characters[i] : kUnknown));
  }
  if (text == u"\u00ad") return u"-";  // which is drawn, and so no soft hyphen
  return std::ranges::any_of(text, is_form) ? with_usual_letters(text) : text;
}

std::u16string utf16(const char* text) {
  std::u16string units;
  while (*text) {
    int character;
    text += fz_chartorune(&character, text);
    // Each "\r" becomes a line feed by itself, so "\r\n" gives two.
    append_character(units, character == '\r' ? U'\n' : static_cast<char32_t>(character));
  }
  return units;
}

}  // namespace docminer
