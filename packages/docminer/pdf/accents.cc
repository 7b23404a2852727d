/*
 * Gives accents and signs that were drawn as letters of their own back to the letters they belong
 * to, judged by position. with_accents() collects letters in the order drawn; before each real
 * letter, join_signs() settles the signs waiting at the end, first with the new letter, then with
 * the one before them. join() merges the text, into one character where Unicode has one. A sign
 * that fits neither stays a letter of its own.
 */
#include "docminer/pdf/accents.h"

#include <algorithm>
#include <cmath>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

namespace docminer {
namespace {

struct Accent {
  char16_t alone;
  char16_t on_letter;
};
constexpr Accent kAccents[] = {
    {u'^', u'\u0302'},      {u'`', u'\u0300'},      {u'~', u'\u0303'},      {u'\u00a8', u'\u0308'},
    {u'\u00af', u'\u0304'}, {u'\u00b4', u'\u0301'}, {u'\u00b8', u'\u0327'}, {u'\u02c6', u'\u0302'},
    {u'\u02c7', u'\u030c'}, {u'\u02c9', u'\u0304'}, {u'\u02ca', u'\u0301'}, {u'\u02cb', u'\u0300'},
    {u'\u02d8', u'\u0306'}, {u'\u02d9', u'\u0307'}, {u'\u02da', u'\u030a'}, {u'\u02db', u'\u0328'},
    {u'\u02dc', u'\u0303'}, {u'\u02dd', u'\u030b'},
};

// Null for anything else, also for text of more than one unit.
const Accent* accent_of(const Letter& letter) {
  if (letter.text.size() != 1) return nullptr;
  const auto* const found = std::ranges::find(kAccents, letter.text[0], &Accent::alone);
  return found == std::end(kAccents) ? nullptr : found;
}

/// What never stands alone.
bool is_sign(const Letter& letter) {
  constexpr char16_t kFirst = u'\u0300';  // asking costs time, and most letters come before it
  return letter.text[0] >= kFirst &&
         (U_GET_GC_MASK(letter.text[0]) & (U_GC_MN_MASK | U_GC_ME_MASK)) != 0;
}

bool runs_left(const Letter& letter) {
  const UCharDirection direction = u_charDirection(letter.text[0]);
  return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}

// A letter from 100 to 105 of size 10 takes signs whose left edge lies between 90 and 115 and
// whose baseline is less than 10 away.
bool is_near(const Letter& sign, const Letter& letter) {
  return sign.direction == letter.direction && sign.left > letter.left - letter.size &&
         sign.left < letter.right + letter.size &&
         std::abs(sign.baseline - letter.baseline) < letter.size;
}

// The letter must be alphabetic, so the circumflex in "2^" stays as it is.
bool is_above(const Letter& accent, const Letter& letter) {
  const float middle = (accent.left + accent.right) / 2;
  return u_isalpha(letter.text.back()) && is_near(accent, letter) && middle > letter.left &&
         middle < letter.right;
}

/// TeX draws an accent before its letter. Hebrew and Arabic are mostly drawn from left to right,
/// their signs, too.
bool belongs_to_next(const Letter& sign, const Letter& next) {
  if (accent_of(sign)) return is_above(sign, next);
  return runs_left(next) && is_near(sign, next) && sign.left < next.right;
}

bool belongs_to_last(const Letter& sign, const Letter& last) {
  if (accent_of(sign)) return is_above(sign, last);
  return last.text != u" " && is_near(sign, last);
}

void join(Letter& letter, const Letter& sign) {
  const Accent* const accent = accent_of(sign);
  if (accent && letter.text == u"\u0131") letter.text = u"i";  // which has no dot below an accent
  if (accent && letter.text == u"\u0237") letter.text = u"j";
  const char16_t added = accent ? accent->on_letter : sign.text[0];
  UErrorCode error = U_ZERO_ERROR;
  // "e" and U+0301 give U+00E9. A pair without a character of its own gives a negative number, and
  // the sign is appended instead.
  const UChar32 one =
      icu::Normalizer2::getNFCInstance(error)->composePair(letter.text.back(), added);
  if (one > 0 && sign.text.size() == 1) {
    letter.text.back() = static_cast<char16_t>(one);
  } else {
    letter.text += accent ? std::u16string(1, added) : sign.text;
  }
  // A sign with a width of its own may widen the letter; an accent leaves it as it is.
  if (!accent && sign.right > sign.left) letter.right = std::max(letter.right, sign.right);
}

bool is_part(const Letter& letter) { return accent_of(letter) || is_sign(letter); }

/// Joins the signs at the end to the letter before them or to the next, if there is one.
void join_signs(std::vector<Letter>& letters, Letter* next) {
  auto first = std::find_if_not(letters.rbegin(), letters.rend(), is_part).base();
  // From the back, so that the sign drawn last goes first; one that doesn't belong keeps those
  // before it from being tried.
  while (next && first != letters.end() && belongs_to_next(letters.back(), *next)) {
    join(*next, letters.back());
    letters.pop_back();
  }
  if (first == letters.begin()) return;
  Letter& last = first[-1];
  // Joins as it searches: `rest` is the first sign that doesn't belong, and only those before it
  // are erased.
  const auto rest = std::find_if(first, letters.end(), [&](const Letter& sign) {
    if (!belongs_to_last(sign, last)) return true;
    join(last, sign);
    return false;
  });
  letters.erase(first, rest);
}

}  // namespace

std::vector<Letter> with_accents(std::vector<Letter> drawn) {
  if (std::ranges::none_of(drawn, is_part)) return drawn;
  std::vector<Letter> letters;
  letters.reserve(drawn.size());
  for (Letter& letter : drawn) {
    if (!is_part(letter)) join_signs(letters, &letter);
    letters.push_back(std::move(letter));
  }
  join_signs(letters, nullptr);
  return letters;
}

}  // namespace docminer
