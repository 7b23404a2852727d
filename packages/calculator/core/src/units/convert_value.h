// Values in another unit, whatever their kind: "3 km in miles", "2 workdays in hours".
#pragma once

#include <string_view>

#include "units/catalog.h"
#include "units/money.h"
#include "value/calc_value.h"

namespace calculator {

/// What the host's settings say about conversions.
struct ConversionSettings {
  const CurrencyRates& rates;
  const Decimal& rem_to_px;
  const Decimal& work_hours_per_day;
  MeasurementSystem system;
};
/// The value in another unit, also across kinds: durations, rates, paces, work days.
CalcResult convert_to_unit(const CalcValue& value, UnitRef target,
                           const ConversionSettings& settings);
CalcResult convert_to_compound_unit(const CalcValue& value, const UnitFactors& target);
CalcResult convert_to_currency(const CalcValue& value, std::string_view code,
                               const CurrencyRates& rates);
CalcResult to_percentage_value(const CalcValue& value);
CalcResult to_scientific_value(const CalcValue& value);
CalcResult duration_to_seconds_value(const CalcValue& value);

/// "1 h + 30 m": beside a time, metres are minutes.
Quantity metres_as_minutes(Quantity quantity);
/// The seconds of a duration value, or of a quantity in a unit of time.
Result<Decimal> quantity_as_seconds(const CalcValue& value);

/// A magnitude in a product of units as the value to show: a named unit where one fits.
CalcResult simplify_unit_factors(const Decimal& value, UnitFactors factors);
/// The same amount in the unit, or with the prefix, that reads best.
CalcResult convert_to_optimal_unit(const CalcValue& value);
CalcResult convert_to_optimal_prefix(const CalcValue& value);

CalcResult convert_with_pixel_density(const CalcValue& value, UnitRow target,
                                      const Decimal& pixels_per_inch);
CalcResult convert_with_molar_mass(const CalcValue& value, UnitRow target,
                                   const Decimal& grams_per_mole);
CalcResult convert_with_density(const CalcValue& value, UnitRow target,
                                const Decimal& grams_per_milliliter,
                                const ConversionSettings& settings);

}  // namespace calculator
