#include "pdf/reading_order.h"

#include <unicode/uchar.h>

#include <algorithm>

namespace docminer {
namespace {

using Place = std::vector<Letter>::iterator;

bool runs_left(const Letter& letter) {
  constexpr char32_t kFirst = U'\u0590';  // asking costs time, and most letters come before it
  if (letter.character < kFirst) return false;
  const UCharDirection direction = u_charDirection(letter.character);
  return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}
bool runs_right(const Letter& letter) {
  return u_charDirection(letter.character) == U_LEFT_TO_RIGHT;
}
/// One sign stands for the letter and the one before it.
bool is_joined(const Letter& letter) { return letter.width == 0 && runs_left(letter); }
bool is_digit(const Letter& letter) { return u_isdigit(letter.character); }

/// The end of what was drawn from left to right though it is read from right to left.
Place end_of_stretch(Place first, Place end) {
  Place last = first;
  float reached = first->place;
  for (Place next = first + 1; next != end && !runs_right(*next); ++next) {
    if (!runs_left(*next)) continue;
    if (!is_joined(*next)) {
      if (next->place < reached) break;
      reached = next->place;
    }
    last = next;
  }
  return last + 1;
}

/// Numbers are read from left to right everywhere, "12.5" too.
void turn_numbers(Place at, Place end) {
  while ((at = std::find_if(at, end, is_digit)) != end) {
    Place after = std::find_if_not(at, end, is_digit);
    while (end - after > 1 && u_ispunct(after->character) && is_digit(after[1])) {
      after = std::find_if_not(after + 1, end, is_digit);
    }
    std::reverse(at, after);
    at = after;
  }
}

/// The letters of one sign were in order.
void turn_joined(Place at, Place end) {
  while ((at = std::find_if(at, end, is_joined)) != end) {
    const Place first = std::find_if_not(at, end, is_joined);
    if (first == end) return;
    std::reverse(at, first + 1);
    at = first + 1;
  }
}

}  // namespace

void put_in_reading_order(std::vector<Letter>& line) {
  Place at = line.begin();
  while ((at = std::find_if(at, line.end(), runs_left)) != line.end()) {
    const Place end = end_of_stretch(at, line.end());
    std::reverse(at, end);
    turn_numbers(at, end);
    turn_joined(at, end);
    at = end;
  }
}

}  // namespace docminer
