// Conversions that need a number which the units alone don't carry: the density of a screen, or the
// density or molar mass of a substance.

#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Between units of mass and those of another type, where one `unit` weighs so many grams.
CalcResult convert_by_weight(const Quantity& quantity, UnitRow target, UnitRow unit,
                             const Decimal& grams_per_unit) {
  // Only the types decide which way to go. The amount passes through grams and `unit`, whatever
  // units it comes from and goes to, because grams_per_unit holds for exactly those two.
  const UnitRow source = quantity.unit.row;
  const UnitType from = unit_at(source).type;
  const UnitType to = unit_at(target).type;
  // From mass, divide: 36 g at 18 g per mole are 2 mol, which are then converted to the target.
  if (from == UnitType::Mass && to == unit_at(unit).type) {
    const Decimal grams = TRY(convert_between_units(quantity.value, source, "grams"_unit));
    const Decimal amount = TRY(divide_above_zero(grams, grams_per_unit));
    return Quantity{TRY(convert_between_units(amount, unit, target)), {target}};
  }
  // To mass, multiply: 2 L at 0.9 g per millilitre are 2000 mL, so 1800 g.
  if (from == unit_at(unit).type && to == UnitType::Mass) {
    const Decimal amount = TRY(convert_between_units(quantity.value, source, unit));
    const Decimal grams = TRY(multiply_above_zero(amount, grams_per_unit));
    return Quantity{TRY(convert_between_units(grams, "grams"_unit, target)), {target}};
  }
  // Reached when neither side is a mass, when both are, or when the other side isn't of the type
  // of `unit`.
  return error_incompatible_units();
}

}  // namespace

CalcResult convert_with_pixel_density(const CalcValue& value, UnitRow target,
                                      const Decimal& pixels_per_inch) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_incompatible_units();
  // Checked before the direction is known, so a density of zero is an error even for a length to
  // pixels, which wouldn't divide by it.
  if (pixels_per_inch.is_zero()) return error_division_by_zero();
  const UnitRow source = quantity->unit.row;
  // The density counts pixels per inch, so the length has to be in inches first: 2 inches at 96
  // are 192 pixels.
  if (target == "pixel"_unit) {
    const Decimal inches = TRY(convert_between_units(quantity->value, source, "inches"_unit));
    return Quantity{TRY(multiply_above_zero(inches, pixels_per_inch)), {target}};
  }
  // With a target other than pixels, only pixels can be the source; converting one length to
  // another isn't done here.
  if (source != "pixel"_unit) return error_incompatible_units();
  // The way back: 192 pixels at 96 per inch are 2 inches, then converted to the target.
  const Decimal inches = TRY(divide_above_zero(quantity->value, pixels_per_inch));
  return Quantity{TRY(convert_between_units(inches, "inches"_unit, target)), {target}};
}

CalcResult convert_with_molar_mass(const CalcValue& value, UnitRow target,
                                   const Decimal& grams_per_mole) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_unrecognized("molar mass");
  return convert_by_weight(*quantity, target, "moles"_unit, grams_per_mole);
}

CalcResult convert_with_density(const CalcValue& value, UnitRow target,
                                const Decimal& grams_per_milliliter,
                                const ConversionSettings& settings) {
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_incompatible_units();
  // Litres to gallons or grams to pounds need no density, so this comes before the check for zero.
  // It also has to come before convert_by_weight, which rejects two units of the same type.
  if (unit_at(quantity->unit.row).type == unit_at(target).type) {
    return convert_to_unit(value, {target}, settings);
  }
  if (grams_per_milliliter.is_zero()) return error_division_by_zero();
  return convert_by_weight(*quantity, target, "milliliters"_unit, grams_per_milliliter);
}

}  // namespace calculator
