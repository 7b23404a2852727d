#include "docminer/pdf/reading_order.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <utility>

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

/// The end of what was drawn without a step back.
Place end_of_piece(Place at, Place end) {
  float reached = at->place;
  return std::find_if(at, end, [&](const Letter& letter) {
    if (letter.width == 0) return false;  // it stands on or in the one before
    return std::exchange(reached, letter.place) > letter.place;
  });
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

void turn(Place at, Place end) {
  std::reverse(at, end);
  turn_numbers(at, end);
  turn_joined(at, end);
}

/// Turns the words between letters that are read from left to right.
void turn_words(Place at, Place end) {
  while ((at = std::find_if(at, end, runs_left)) != end) {
    const Place next = std::find_if(at, end, runs_right);
    Place last = next;
    while (!runs_left(*--last)) {
    }
    turn(at, last + 1);
    at = next;
  }
}

}  // namespace

void put_in_reading_order(std::vector<Letter>& line) {
  if (std::ranges::none_of(line, runs_left)) return;
  for (Place at = line.begin(); at != line.end();) {
    const Place end = end_of_piece(at, line.end());
    if (std::any_of(at, end, runs_right)) {
      turn_words(at, end);
    } else if (std::any_of(at, end, runs_left)) {
      turn(at, end);  // with the blanks and stops at its ends
    }
    at = end;
  }
}

}  // namespace docminer
