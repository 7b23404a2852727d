// Dates and times carried from one zone to another.
#pragma once

#include <cstdint>
#include <optional>

#include "time/date_value.h"

namespace calculator {

enum class TimeDirection : std::uint8_t { Forward, Backward };

/// The nearest instant at which the reference's clock shows a time of day: after the reference, or
/// backward up to it.
Result<ZonedTime> next_time_of_day(std::int64_t seconds_after_midnight, const ZonedTime& reference,
                                   TimeDirection direction);
Result<DateValue> date_value_from_millis_in_zone(std::int64_t millis, const ZoneSpec& zone,
                                                 const Clock& clock);
/// What clocks of the target show when those of the source show this date and time. Without a
/// target: clocks of the system's zone.
Result<DateValue> date_in_zone(CivilDate date, TimeOfDay time, const ZoneSpec& source,
                               const std::optional<ZoneSpec>& target, const Clock& clock);

}  // namespace calculator
