// Chinese and Korean years, found from the positions of the sun and the moon.
//
// A month starts on the day of a new moon. The eleventh month holds the December solstice; where
// thirteen months lie between two solstices, the first in which the sun enters no new sign of the
// zodiac is a leap month and repeats the number before it. Days are those of Beijing and Seoul.
#pragma once

#include "calendar/calendar_year.h"

namespace calculator {

/// The year that begins in a Gregorian year. Takes some 20 µs.
CalendarYear compute_chinese_year(int year);
CalendarYear compute_korean_year(int year);

}  // namespace calculator
