/*
 * Turns a line from the order in which it is drawn into the order in which it is read, with ICU's
 * bidirectional algorithm run in reverse. Each letter is stood for by one UTF-16 unit, so a
 * position in that string is also a position in the line. ICU's map then says which letter to move
 * out next.
 */
#include "docminer/pdf/reading_order.h"

#include <algorithm>

#include <unicode/localpointer.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>

namespace docminer {
namespace {

constexpr char16_t kRunsRight = u'a', kHebrew = u'\u05d0', kArabic = u'\u0627';

/// One character that is ordered like all that the letter stands for.
char16_t stand_in(const Letter& letter) {
  constexpr char16_t kFirstHebrew = u'\u0590';
  if (letter.text[0] < kFirstHebrew) return letter.text[0];
  UChar32 character;
  U16_GET(letter.text.data(), 0, 0, letter.text.size(), character);
  switch (u_charDirection(character)) {
    case U_LEFT_TO_RIGHT:
      return kRunsRight;
    case U_RIGHT_TO_LEFT:
      return kHebrew;
    case U_RIGHT_TO_LEFT_ARABIC:
      return kArabic;
    // Digits and punctuation keep their own character, as ICU orders them by rules of their own.
    default:
      return letter.text[0];
  }
}

}  // namespace

Line in_reading_order(Line line) {
  std::u16string shown;
  for (const Letter& letter : line) shown += stand_in(letter);
  const auto left = std::ranges::count(shown, kHebrew) + std::ranges::count(shown, kArabic);
  if (left == 0) return line;
  const auto right = std::ranges::count_if(shown, u_isalpha) - left;

  UErrorCode error = U_ZERO_ERROR;
  const icu::LocalUBiDiPointer bidi(ubidi_open());
  ubidi_setReorderingMode(bidi.getAlias(), UBIDI_REORDER_INVERSE_LIKE_DIRECT);
  // The majority sets the line's direction; a tie runs right. ICU keeps a pointer to shown, which
  // must stay unchanged while bidi is used.
  ubidi_setPara(bidi.getAlias(), shown.data(), static_cast<int>(shown.size()), left > right,
                nullptr, &error);
  std::vector<int> places(shown.size());
  ubidi_getVisualMap(bidi.getAlias(), places.data(), &error);
  if (U_FAILURE(error)) return line;

  Line read;
  for (const int place : places) {
    Letter& letter = line[static_cast<std::size_t>(place)];
    const bool runs_left = ubidi_getLevelAt(bidi.getAlias(), place) % 2 == 1;
    if (runs_left && letter.text.size() == 1) {
      // An opening bracket drawn in such a run is read as a closing one.
      letter.text[0] = static_cast<char16_t>(u_charMirror(letter.text[0]));
    }
    read.push_back(std::move(letter));
  }
  return read;
}

}  // namespace docminer
