// Counts of work days. These are Monday to Friday; holidays are work days too.
#pragma once

#include <cstdint>

#include "calc_error.h"
#include "time/civil.h"

namespace calculator {

bool is_work_day(CivilDate date);

/// The date that many work days on, or back when negative. 0 gives the date itself, also on a
/// weekend.
Result<CivilDate> add_weekdays(CivilDate date, std::int64_t count);

/// Both ends count; 0 when the end comes first.
std::int64_t weekdays_in_range(CivilDate start, CivilDate end);
/// Negative when the second date comes first. The later date counts only with `include_later`.
std::int64_t workdays_count(CivilDate first, CivilDate second, bool include_later = false);
/// Those of the range that are not yet over, today included.
std::int64_t weekdays_left(CivilDate today, CivilDate start, CivilDate end);

}  // namespace calculator
