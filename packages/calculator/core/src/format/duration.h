// Durations as text and as the structured value of a result.
#pragma once

#include <optional>
#include <string>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"
#include "text/json.h"
#include "units/catalog.h"

namespace calculator {

/// The largest unit of a duration, unless something else is asked for.
inline constexpr std::int64_t kSecondsPerWeek = 604800;

/// "2 weeks 1 day 3 hours 5 min 1.5 s". Units longer than `largest_unit` seconds are left out.
std::string format_duration(const Decimal& seconds, const LocaleProfile& locale,
                            std::int64_t largest_unit = kSecondsPerWeek);
/// {"weekOfYear", "day", "hour", "minute", "second", "nanosecond"}, or seconds alone.
Json duration_json(const Decimal& seconds, bool seconds_only = false,
                   std::int64_t largest_unit = kSecondsPerWeek);

/// "1 hour 30 min"
std::string format_duration_in_two_units(const Decimal& seconds, UnitRow first, UnitRow second,
                                         const LocaleProfile& locale);
/// {"hour", "minute"}; nothing where a unit has no name in results.
std::optional<Json> two_unit_duration_json(const Decimal& seconds, UnitRow first, UnitRow second);

struct DurationPresentation {
  Json value;
  std::string text;
};
/// "1 year 2 months"; both are empty for no months.
DurationPresentation format_years_and_months(std::int64_t months, const LocaleProfile& locale);
/// "1 year 1 month 1 day"
DurationPresentation format_months_and_duration(std::int64_t months, const Decimal& seconds,
                                                const LocaleProfile& locale);

}  // namespace calculator
