// Magnitudes in products of units as values: a named unit where one fits, else a rate or a product.

#include <algorithm>
#include <utility>

#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Units that are worth one of the base units that their dimension is made of. The first of a
/// dimension names it: newtons times metres are joules.
constexpr UnitRow kCoherentUnits[] = {
    "meters"_unit,
    "squareMeters"_unit,
    "cubicMeters"_unit,
    "kilograms"_unit,
    "seconds"_unit,
    "hertz"_unit,
    "metersPerSecondSquared"_unit,
    "newtons"_unit,
    "pascals"_unit,
    "joules"_unit,
    "watts"_unit,
    "bytes"_unit,
    "amperes"_unit,
    "coulombs"_unit,
    "volts"_unit,
    "ohms"_unit,
    "siemens"_unit,
    "farads"_unit,
    "henrys"_unit,
    "webers"_unit,
    "teslas"_unit,
    "amperesPerMeter"_unit,
    "kelvin"_unit,
    "moles"_unit,
    "katals"_unit,
    "candelas"_unit,
    "lux"_unit,
    "nits"_unit,
    "grays"_unit,
    "coulombsPerKilogram"_unit,
    "pascalSeconds"_unit,
};

/// The units of a product that is one unit per another.
std::optional<UnitPair> as_unit_rate(const UnitFactors& factors) {
  if (factors.size() != 2) return std::nullopt;
  if (factors[0].exponent == 1 && factors[1].exponent == -1) {
    return UnitPair{factors[0].unit, factors[1].unit};
  }
  if (factors[0].exponent == -1 && factors[1].exponent == 1) {
    return UnitPair{factors[1].unit, factors[0].unit};
  }
  return std::nullopt;
}

CalcValue rate_or_product(const Decimal& value, UnitFactors factors) {
  if (const auto rate = as_unit_rate(factors)) return UnitRate{value, rate->first, rate->second};
  return CompoundQuantity{value, std::move(factors)};
}

/// "30 mpg in miles per liter". Nothing unless both are fuel consumptions or economies.
Reading<CalcValue> convert_fuel_to_rate(const CalcValue& value, const UnitFactors& target) {
  const auto* fuel = std::get_if<Quantity>(&value);
  const auto rate = as_unit_rate(target);
  if (fuel == nullptr || !rate) return not_mine;
  const Unit& unit = unit_at(fuel->unit.row);
  if (unit.type != UnitType::FuelConsumption && unit.type != UnitType::FuelEconomy) return not_mine;
  const auto one = fuel_quantity_from_rate(1, rate->first.row, rate->second.row);
  if (!one) return not_mine;
  Decimal amount = TRY(unit_value_to_base(unit, fuel->value));
  if (unit_at(one->unit.row).type != unit.type) amount = TRY(checked_divide(1, amount));
  return UnitRate{TRY(checked_divide(amount, one->value)), rate->first, rate->second};
}

}  // namespace

CalcResult convert_to_compound_unit(const CalcValue& value, const UnitFactors& target) {
  if (auto rate = TRY(convert_fuel_to_rate(value, target))) return *std::move(rate);
  const Decimal converted = TRY(from_base_amount(TRY(base_amount(value)), target));
  if (target.size() == 1 && target[0].exponent == 1) return Quantity{converted, target[0].unit};
  return rate_or_product(converted, target);
}

CalcResult simplify_unit_factors(const Decimal& value, UnitFactors factors) {
  const Dimension dimension = TRY(dimension_of(factors));
  if (dimension == Dimension{}) return Number{TRY(base_amount(value, factors)).value};
  // Cycles and frames have no dimension, and would be lost in another unit.
  const bool counts = std::ranges::any_of(factors, [](const UnitFactor& factor) {
    const UnitType type = unit_at(factor.unit.row).type;
    return type == UnitType::Period || type == UnitType::Frames;
  });
  if (!counts) {
    const auto* unit = std::ranges::find(kCoherentUnits, dimension,
                                         [](UnitRow row) { return unit_at(row).dimension; });
    if (unit != std::end(kCoherentUnits)) {
      return Quantity{TRY(base_amount(value, factors)).value, {*unit}};
    }
  }
  return rate_or_product(value, std::move(factors));
}

}  // namespace calculator
