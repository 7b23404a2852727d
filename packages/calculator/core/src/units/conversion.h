// Magnitudes from one unit into another, exact as far as decimals reach.
#pragma once

#include <optional>
#include <span>

#include "decimal/decimal.h"
#include "units/catalog.h"
#include "units/money.h"
#include "value/calc_value.h"

namespace calculator {

/// What doesn't fit, and what would vanish to zero, is out of range.
Result<Decimal> unit_value_to_base(const Unit& unit, const Decimal& value);
Result<Decimal> unit_value_from_base(const Unit& unit, const Decimal& base_value);

Result<Decimal> convert_between_units(const Decimal& value, UnitRow from, UnitRow to);
/// As above; "em" and "rem" are worth `rem_to_px` pixels.
Result<Decimal> convert_units_with_em(const Decimal& value, UnitRow from, UnitRow to,
                                      const Decimal& rem_to_px);

/// An amount in the base units that its dimension is made of: metres, kilograms, seconds.
struct BaseAmount {
  Decimal value;
  Dimension dimension;
};
/// Of a quantity, a product of units, a rate or a time span; incompatible when it has no dimension.
Result<BaseAmount> base_amount(const CalcValue& value);
Result<Decimal> from_base_amount(const BaseAmount& amount, UnitRow unit);
/// Incompatible when a factor has no dimension or an offset.
Result<Dimension> dimension_of(std::span<const UnitFactor> factors);
Result<BaseAmount> compound_unit_factor(const Decimal& value, std::span<const UnitFactor> factors);
/// A magnitude in base units expressed in a product of units, whose dimension it must have.
Result<Decimal> apply_compound_unit_factor(const Decimal& value,
                                           std::span<const UnitFactor> factors);
/// The amount as so much of the numerator per denominator.
Result<Decimal> convert_by_dimension_quotient(const Decimal& value, UnitRow from, UnitRow numerator,
                                              UnitRow denominator);

/// Fuel consumption and economy as the distance per volume, or volume per distance, that it is.
struct FuelRate {
  Decimal value;
  UnitRow numerator;
  UnitRow denominator;
};
std::optional<FuelRate> convert_fuel_economy(const Decimal& value, UnitRow fuel_unit);
std::optional<Quantity> fuel_quantity_from_rate(const Decimal& value, UnitRow numerator,
                                                UnitRow denominator);

UnitFactors single_unit_factor(UnitRef unit);
/// Nothing when an exponent leaves -128 to 127.
std::optional<UnitFactors> unit_factors_pow(UnitFactors factors, int exponent);
/// `target` × `source`^exponent, without factors that cancel out.
std::optional<UnitFactors> unit_factors_pow_merge(UnitFactors target, const UnitFactors& source,
                                                  int exponent);
bool decimal_approx_eq(const Decimal& a, const Decimal& b);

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

/// The seconds of a duration value, or of a quantity in a unit of time.
Result<Decimal> quantity_as_seconds(const CalcValue& value);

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

/// Musical notes: the frequency of a pitch, and the note of a frequency.
Result<double> pitch_frequency(const CalcValue& value);
CalcResult frequency_to_midi_note(const CalcValue& value);
CalcResult frequency_to_note_name(const CalcValue& value);
/// "A4" is 69.
std::optional<int> note_name_semitone(std::string_view name);

}  // namespace calculator
