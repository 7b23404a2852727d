// The host's own digits and negative form.
#include "locale/locale_profile.h"
#include "text/ascii.h"
#include "text/unicode.h"

namespace calculator {

std::string localize_digits(const LocaleProfile& locale, std::string text) {
  const auto& presentation = locale.presentation_override;
  if (!presentation || presentation->digits == "0123456789") return text;
  // Decoded to characters because native digits can take several bytes in UTF-8. '7' takes the one
  // at index 7, so all ten must be there.
  const std::u32string digits = utf8_to_characters(presentation->digits);
  std::string result;
  for (const char c : text) {
    if (is_ascii_digit(c)) {
      append_character(result, digits[c - '0']);
    } else {
      result += c;
    }
  }
  return result;
}

std::string localize_number_text(const LocaleProfile& locale, std::string text) {
  const auto& presentation = locale.presentation_override;
  if (!presentation || !text.starts_with('-')) return localize_digits(locale, std::move(text));
  // The minus itself is dropped, so the affixes must carry the sign. They are added after the
  // digits are replaced and stay as the host gave them.
  return presentation->negative_prefix + localize_digits(locale, text.substr(1)) +
         presentation->negative_suffix;
}

}  // namespace calculator
