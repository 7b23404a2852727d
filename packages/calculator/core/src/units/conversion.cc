/*
 * Converts magnitudes within one type of unit, either through the type's base unit or, for two
 * linear units, with one combined factor. Em and rem have no fixed size, so they go through pixels
 * with a size that the caller gives. Fuel units are taken apart into a distance and a volume, and
 * put together again, with the help of one small table. Failures come back as an error or as
 * nothing, and callers pass them on.
 */
#include "units/conversion.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "units/unit_literal.h"

namespace calculator {
namespace {

bool is_em(UnitRow row) { return row == "em"_unit || row == "rem"_unit; }

/// Nothing where digits would be lost, as of the sizes of the smallest units, or it is too large.
std::optional<Decimal> exact_product(const Decimal& a, const Decimal& b) {
  // The decimal places of two factors add up in their product: 0.01 × 0.001 needs 2 + 3 = 5
  // places. Beyond the maximum the product would have to be rounded.
  if (a.scale() + b.scale() > Decimal::kMaxScale) return std::nullopt;
  const auto product = checked_multiply(a, b);
  return product ? std::optional(*product) : std::nullopt;
}

struct FuelUnit {
  UnitRow unit;
  UnitRow numerator;
  UnitRow denominator;
  // Five litres per 100 kilometers are 5 / 100 = 0.05 litres per kilometer; the other units have 1
  // here.
  int per;  // of the denominator
};
constexpr FuelUnit kFuelUnits[] = {
    {"kilometersPerLiter"_unit, "kilometers"_unit, "liters"_unit, 1},
    {"milesPerGallon"_unit, "miles"_unit, "gallons"_unit, 1},
    {"milesPerImperialGallon"_unit, "miles"_unit, "imperialGallons"_unit, 1},
    {"litersPerKilometer"_unit, "liters"_unit, "kilometers"_unit, 1},
    {"litersPer100Kilometers"_unit, "liters"_unit, "kilometers"_unit, 100},
};

}  // namespace

Result<Decimal> unit_value_to_base(const Unit& unit, const Decimal& value) {
  const UnitConversion& conversion = unit.conversion;
  switch (conversion.kind) {
    case UnitConversion::Kind::Linear:
      return scale_above_zero(value, conversion.numerator, conversion.denominator);
    case UnitConversion::Kind::Affine:
      // The offset is added before scaling, so the inverse has to subtract it after scaling.
      return scale_above_zero(TRY(checked_add(value, conversion.offset)), conversion.numerator,
                              conversion.denominator);
    case UnitConversion::Kind::Decibel:
      // The power is computed in doubles, so a decibel value has only their precision. A value of
      // 30 gives 10^3 = 1000 times the reference.
      return decimal_from_f64(std::pow(10, value.to_double() / 10) *
                              conversion.numerator.to_double());
  }
  // Each kind returns above. A new kind needs its own case, since getting here is undefined
  // behaviour.
  std::unreachable();
}

Result<Decimal> unit_value_from_base(const Unit& unit, const Decimal& base_value) {
  const UnitConversion& conversion = unit.conversion;
  switch (conversion.kind) {
    case UnitConversion::Kind::Linear:
      return scale_above_zero(base_value, conversion.denominator, conversion.numerator);
    case UnitConversion::Kind::Affine:
      return checked_subtract(
          TRY(scale_above_zero(base_value, conversion.denominator, conversion.numerator)),
          conversion.offset);
    case UnitConversion::Kind::Decibel: {
      const Decimal ratio = TRY(checked_divide(base_value, conversion.numerator));
      // A logarithm exists only above zero, so 0 W has no value in dBm.
      if (!ratio.is_positive()) return error_out_of_range();
      return decimal_from_f64(std::log10(ratio.to_double()) * 10);
    }
  }
  std::unreachable();
}

Result<Decimal> convert_between_units(const Decimal& value, UnitRow from, UnitRow to) {
  const Unit& source = unit_at(from);
  const Unit& target = unit_at(to);
  // Types are compared, not dimensions: energy and torque don't mix here although both are newtons
  // times metres.
  if (source.type != target.type) return error_incompatible_units();
  const UnitConversion& from_base = target.conversion;
  const UnitConversion& to_base = source.conversion;
  // The target's fraction is turned upside down and multiplied with the source's. From a unit
  // worth 1/3 to one worth 1/6 of the base this gives (1 × 6) / (3 × 1) = 2 exactly, where 1/3 in
  // the base unit would already be rounded.
  const auto numerator = exact_product(to_base.numerator, from_base.denominator);
  const auto denominator = exact_product(to_base.denominator, from_base.numerator);
  if (!source.is_linear() || !target.is_linear() || !numerator || !denominator) {
    return unit_value_from_base(target, TRY(unit_value_to_base(source, value)));
  }
  // In one step, because the smallest amounts would lose most of their digits in the base unit.
  return scale_above_zero(value, *numerator, *denominator);
}

Result<Decimal> convert_units_with_em(const Decimal& value, UnitRow from, UnitRow to,
                                      const Decimal& rem_to_px) {
  // The size of an em isn't read for other units, so it matters only when one side is em or rem.
  if (!is_em(from) && !is_em(to)) return convert_between_units(value, from, to);
  const Decimal pixels = TRY(is_em(from) ? multiply_above_zero(value, rem_to_px)
                                         : convert_between_units(value, from, "pixel"_unit));
  // With 10 pixels to the em, 32 px become 3.2 em. Em and rem share that size, so between them the
  // value is multiplied and then divided by it.
  return is_em(to) ? divide_above_zero(pixels, rem_to_px)
                   : convert_between_units(pixels, "pixel"_unit, to);
}

std::optional<FuelRate> convert_fuel_economy(const Decimal& value, UnitRow fuel_unit) {
  const auto* fuel = std::ranges::find(kFuelUnits, fuel_unit, &FuelUnit::unit);
  if (fuel == std::end(kFuelUnits)) return std::nullopt;
  const auto rate = checked_divide(value, fuel->per);
  if (!rate) return std::nullopt;
  return FuelRate{*rate, fuel->numerator, fuel->denominator};
}

std::optional<Quantity> fuel_quantity_from_rate(const Decimal& value, UnitRow numerator,
                                                UnitRow denominator) {
  // Tries distance per volume first, then volume per distance. Converting 1 fails when the types
  // differ, which moves on to the other shape. For miles per litre the factors are 1.609344 and 1,
  // so the result is in kilometers per litre; callers convert it further.
  for (const UnitRow unit : {"kilometersPerLiter"_unit, "litersPerKilometer"_unit}) {
    const auto* fuel = std::ranges::find(kFuelUnits, unit, &FuelUnit::unit);
    const auto above = convert_between_units(1, numerator, fuel->numerator);
    const auto below = convert_between_units(1, denominator, fuel->denominator);
    if (!above || !below) continue;
    const auto rate = scale_above_zero(value, *above, *below);
    if (!rate) return std::nullopt;
    return Quantity{*rate, {unit}};
  }
  return std::nullopt;
}

std::optional<UnitQuotient> split_per_unit(UnitRow unit) {
  // These two identifiers don't spell out their parts, so the endings below can't find them.
  if (unit == "knots"_unit) return UnitQuotient{"nauticalMiles"_unit, "hours"_unit};
  if (unit == "ppi"_unit) return UnitQuotient{"pixel"_unit, "inches"_unit};
  constexpr std::pair<std::string_view, UnitRow> kEndings[] = {
      {"PerHour", "hours"_unit}, {"PerMinute", "minutes"_unit}, {"PerSecond", "seconds"_unit}};
  const std::string_view identifier = unit_at(unit).identifier;
  for (const auto& [ending, denominator] : kEndings) {
    // The ending must close the identifier: "kilometersPerHour" leaves "kilometers", while
    // "metersPerSecondSquared" matches no ending. What is left must itself be the identifier of a
    // unit.
    if (!identifier.ends_with(ending)) continue;
    const auto numerator =
        unit_index_by_identifier(identifier.substr(0, identifier.size() - ending.size()));
    if (numerator) return UnitQuotient{*numerator, denominator};
  }
  return std::nullopt;
}

UnitPair prefer_fluid_ounces(UnitRef a, UnitRef b, MeasurementSystem system) {
  const auto may_be_fluid = [](UnitRef ounces, UnitRef other) {
    return ounces.row == "ounces"_unit && !ounces.fixed &&
           unit_at(other.row).type == UnitType::Volume;
  };
  // Looked up only when needed, because the row depends on the measurement system. The phrase must
  // be known in the system given, as the result is used unchecked.
  const auto fluid_ounces = [&] { return UnitRef{*find_unit("fluid ounces", system)}; };
  if (may_be_fluid(a, b)) return {fluid_ounces(), b};
  if (may_be_fluid(b, a)) return {a, fluid_ounces()};
  return {a, b};
}

}  // namespace calculator
