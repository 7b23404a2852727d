// Magnitudes from one unit into another, exact as far as decimals reach.
#pragma once

#include <optional>

#include "decimal/decimal.h"
#include "units/catalog.h"
#include "value/calc_value.h"

namespace calculator {

/// What doesn't fit, and what would vanish to zero, is out of range.
Result<Decimal> unit_value_to_base(const Unit& unit, const Decimal& value);
Result<Decimal> unit_value_from_base(const Unit& unit, const Decimal& base_value);

Result<Decimal> convert_between_units(const Decimal& value, UnitRow from, UnitRow to);
/// As above; "em" and "rem" are worth `rem_to_px` pixels.
Result<Decimal> convert_units_with_em(const Decimal& value, UnitRow from, UnitRow to,
                                      const Decimal& rem_to_px);

/// Fuel consumption and economy as the distance per volume, or volume per distance, that it is.
struct FuelRate {
  Decimal value;
  UnitRow numerator;
  UnitRow denominator;
};
std::optional<FuelRate> convert_fuel_economy(const Decimal& value, UnitRow fuel_unit);
std::optional<Quantity> fuel_quantity_from_rate(const Decimal& value, UnitRow numerator,
                                                UnitRow denominator);

struct UnitPair {
  UnitRef first;
  UnitRef second;
};
/// "Ounces" beside a volume are fluid ounces, unless they are known to be a mass.
UnitPair prefer_fluid_ounces(UnitRef a, UnitRef b, MeasurementSystem system);

/// The numerator and denominator of a unit such as kilometersPerHour.
struct UnitQuotient {
  UnitRow numerator;
  UnitRow denominator;
};
std::optional<UnitQuotient> split_per_unit(UnitRow unit);

}  // namespace calculator
