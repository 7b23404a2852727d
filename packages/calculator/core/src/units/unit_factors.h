// Products of units: what they measure, and arithmetic with their exponents.
#pragma once

#include <optional>
#include <span>

#include "units/catalog.h"
#include "value/calc_value.h"

namespace calculator {

/// An amount in the base units that its dimension is made of: metres, kilograms, seconds.
struct BaseAmount {
  Decimal value;
  Dimension dimension;
};
/// Of a quantity, a product of units, a rate or a time span; incompatible when it has no dimension.
Result<BaseAmount> base_amount(const CalcValue& value);
Result<BaseAmount> base_amount(const Decimal& value, std::span<const UnitFactor> factors);
/// Incompatible when the unit, or the product of units, has another dimension.
Result<Decimal> from_base_amount(const BaseAmount& amount, UnitRow unit);
Result<Decimal> from_base_amount(const BaseAmount& amount, std::span<const UnitFactor> factors);
/// Incompatible when a factor has no dimension or an offset.
Result<Dimension> dimension_of(std::span<const UnitFactor> factors);
/// The number that is left of a product of units that cancel out; incompatible when they don't.
Result<Decimal> as_ratio(const Decimal& value, std::span<const UnitFactor> factors);
/// The amount as so much of the numerator per denominator.
Result<Decimal> convert_by_dimension_quotient(const Decimal& value, UnitRow from, UnitRow numerator,
                                              UnitRow denominator);

UnitFactors single_unit_factor(UnitRef unit);
/// Metres and seconds are m·s⁻¹; a unit by itself leaves nothing.
UnitFactors compound_from_two_units(UnitRef numerator, UnitRef denominator);
/// Nothing when an exponent leaves -128 to 127.
std::optional<UnitFactors> unit_factors_pow(UnitFactors factors, int exponent);
/// `target` × `source`^exponent, without factors that cancel out.
std::optional<UnitFactors> unit_factors_pow_merge(UnitFactors target, const UnitFactors& source,
                                                  int exponent);

}  // namespace calculator
