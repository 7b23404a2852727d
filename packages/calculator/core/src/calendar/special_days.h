// Holidays by name: "christmas", "end of ramadan".
#pragma once

#include <cstdint>
#include <string_view>

#include "calc_error.h"
#include "time/civil.h"

namespace calculator {

/// Whether a lower-case phrase names a special day.
bool is_special_day(std::string_view phrase);
/// The most words of such a phrase that begins with this word; 0 when none does.
std::uint32_t special_day_max_words(std::string_view first_word);

/// The day in a Gregorian year; the first one where a year has two. `not_mine`: no special day.
Reading<CivilDate> special_day_date(std::string_view phrase, int year);

/// The first such day on or after the reference, the last one on or before it. These see every
/// occurrence: 2030 has two Ramadans.
Reading<CivilDate> next_special_day(std::string_view phrase, CivilDate reference);
Reading<CivilDate> previous_special_day(std::string_view phrase, CivilDate reference);

}  // namespace calculator
