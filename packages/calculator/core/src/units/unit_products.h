// The unit of a product or a quotient: lengths make an area, power over time is energy, a speed
// times a duration is a distance. What has no rule of its own becomes a product of units.
#pragma once

#include <optional>
#include <string_view>

#include "units/conversion.h"
#include "units/money.h"
#include "value/calc_value.h"

namespace calculator {

CalcResult multiply_units(const Quantity& a, const Quantity& b);
CalcResult multiply_compound_quantities(const CompoundQuantity& a, const CompoundQuantity& b);
/// `rate` for every `per`, so much of it: 5 litres for every 100 km, 300 km of them, are 15 litres.
CalcResult multiply_into_unit(const Quantity& rate, UnitRow per, const Quantity& quantity);
/// Joules for a short duration, else watt-hours; kilowatts give kilojoules and kilowatt-hours.
CalcResult power_times_duration(const Quantity& power, const Decimal& seconds, bool short_duration);

/// The rate in other units: 10 m/s are 36 km/h.
Result<Decimal> convert_rate_units(const Decimal& rate, UnitQuotient from, UnitQuotient to);
/// The rate in another currency and for another unit.
Result<Decimal> convert_currency_rate(const TextUnitRate& rate, std::string_view currency,
                                      UnitRow per, const CurrencyRates& rates);

/// Pixels by a length, unless that is one on a screen, too.
bool is_screen_density(UnitQuotient units);
/// Whether the units cancel out: 8 hours a day are a third.
bool is_ratio(UnitQuotient units);
/// Pixels by a length are a screen density, by a screen density a length.
Reading<Quantity> divide_by_screen_unit(const Decimal& pixels, const Quantity& divisor);
/// The unit of a quotient whose divisor is a rate of the dividend: km by km/h are hours.
std::optional<UnitRow> unit_of_quotient(UnitRow dividend, UnitRow divisor);

}  // namespace calculator
