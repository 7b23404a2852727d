/*
 * Finds the unit that a product or quotient of two quantities is given in. multiply_units asks a
 * list of rules in turn; a rule answers with a product, with an error, which ends the search, or
 * with not_mine, which passes the quantities on. What no rule takes is multiplied as a product of
 * units and then simplified. Most rules bring both sides to the units that their result is defined
 * by and multiply the numbers. The functions for rates and quotients are separate from that list
 * and are called directly.
 */
#include "units/unit_products.h"

#include <utility>

#include "units/convert_value.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

UnitType type_of(const Quantity& quantity) { return unit_at(quantity.unit.row).type; }

Result<Decimal> in_unit(const Quantity& quantity, UnitRow unit) {
  return convert_between_units(quantity.value, quantity.unit.row, unit);
}

// Holds references to the caller's quantities, so it mustn't outlive them.
struct Factors {
  const Quantity& first;
  const Quantity& second;
};

/// The factors with the one of the first type in front.
std::optional<Factors> in_order(const Quantity& a, const Quantity& b, UnitType first,
                                UnitType second) {
  // When both types are the same, the quantities stay in the order they came in.
  if (type_of(a) == first && type_of(b) == second) return Factors{a, b};
  if (type_of(b) == first && type_of(a) == second) return Factors{b, a};
  return std::nullopt;
}

Reading<CalcValue> pixels_by_pixels(const Quantity& a, const Quantity& b) {
  // Compares the units themselves and not their types, as pixels count as a length, too. The rule
  // has to stand before length_by_length, which would turn them into square metres.
  if (a.unit.row != "pixel"_unit || b.unit.row != "pixel"_unit) return not_mine;
  return Quantity{TRY(multiply_above_zero(a.value, b.value)), {"squarePixel"_unit}};
}

Reading<CalcValue> length_by_length(const Quantity& a, const Quantity& b) {
  if (!in_order(a, b, UnitType::Length, UnitType::Length)) return not_mine;
  return Quantity{TRY(multiply_above_zero(TRY(in_unit(a, "meters"_unit)),  //
                                          TRY(in_unit(b, "meters"_unit)))),
                  {"squareMeters"_unit}};
}

Reading<CalcValue> mass_by_acceleration(const Quantity& a, const Quantity& b) {
  const auto factors = in_order(a, b, UnitType::Mass, UnitType::Acceleration);
  if (!factors) return not_mine;
  const auto& [mass, acceleration] = *factors;
  // A poundal is by definition a pound times a foot per second squared, so the numbers multiply
  // without a conversion. Other pairs go through kilograms and metres and give newtons: 2 kg by 3
  // ft/s² are 2 × 0.9144 = 1.8288 N.
  if (mass.unit.row == "pounds"_unit && acceleration.unit.row == "feetPerSecondSquared"_unit) {
    return Quantity{TRY(multiply_above_zero(mass.value, acceleration.value)), {"poundals"_unit}};
  }
  return Quantity{
      TRY(multiply_above_zero(TRY(in_unit(mass, "kilograms"_unit)),
                              TRY(in_unit(acceleration, "metersPerSecondSquared"_unit)))),
      {"newtons"_unit}};
}

Reading<CalcValue> length_by_screen_density(const Quantity& a, const Quantity& b) {
  const auto factors = in_order(a, b, UnitType::Length, UnitType::ScreenDensity);
  // Pixels times pixels per inch wouldn't leave pixels, so that pair is left to the later rules.
  if (!factors || factors->first.unit.row == "pixel"_unit) return not_mine;
  // The density is read as a number of pixels for every inch: 96 ppi by 2 inches are 192 pixels.
  return multiply_into_unit({TRY(in_unit(factors->second, "ppi"_unit)), {"pixel"_unit}},
                            "inches"_unit, factors->first);
}

Reading<CalcValue> concentration_by_volume(const Quantity& a, const Quantity& b) {
  const auto factors = in_order(a, b, UnitType::SubstanceConcentraion, UnitType::Volume);
  if (!factors) return not_mine;
  // Molar means moles for every litre: 2 molar by 500 mL are 2 × 0.5 = 1 mol.
  return multiply_into_unit({TRY(in_unit(factors->first, "molar"_unit)), {"moles"_unit}},
                            "liters"_unit, factors->second);
}

Reading<CalcValue> fuel_by_quantity(const Quantity& a, const Quantity& b) {
  // Either side may be the fuel economy, so both orders are tried. Its unit decides what comes
  // out: 5 L/100 km by 300 km are 15 L, and 30 miles per gallon by 10 gallons are 300 miles.
  for (const auto& [fuel, quantity] : {Factors{a, b}, Factors{b, a}}) {
    if (const auto rate = convert_fuel_economy(fuel.value, fuel.unit.row)) {
      // Once a fuel economy is found the rule is settled: by kilograms it gives an error and
      // doesn't go on to a product of units.
      return multiply_into_unit({rate->value, {rate->numerator}}, rate->denominator, quantity);
    }
  }
  return not_mine;
}

Reading<CalcValue> rate_by_duration(const Quantity& a, const Quantity& b) {
  // If both are durations, the second is taken as the duration and the first as the rate.
  const bool duration_last = type_of(b) == UnitType::Duration;
  if (!duration_last && type_of(a) != UnitType::Duration) return not_mine;
  const auto& [rate, duration] = duration_last ? Factors{a, b} : Factors{b, a};
  if (type_of(rate) == UnitType::Power) {
    // The unit decides and not the length of time: seconds give joules, but from minutes on, whose
    // base value is 60, the energy is in watt-hours, even for a single minute.
    const bool short_duration = unit_at(duration.unit.row).base_value < 60;
    return power_times_duration(rate, TRY(in_unit(duration, "seconds"_unit)), short_duration);
  }
  // Other rates are taken apart into their two units: 10 m/s by 1 minute are 10 for each of 60
  // seconds, so 600 m.
  const auto parts = split_per_unit(rate.unit.row);
  if (!parts) return not_mine;
  return multiply_into_unit({rate.value, {parts->numerator}}, parts->denominator, duration);
}

/// The first rule that knows the units decides.
constexpr Reading<CalcValue> (*kProductRules[])(const Quantity& a, const Quantity& b) = {
    pixels_by_pixels,        length_by_length, mass_by_acceleration, length_by_screen_density,
    concentration_by_volume, fuel_by_quantity, rate_by_duration,
};

}  // namespace

CalcResult multiply_units(const Quantity& a, const Quantity& b) {
  for (const auto rule : kProductRules) {
    // An error inside a rule is returned at once; only an empty answer leads to the next rule.
    if (auto product = TRY(rule(a, b))) return *std::move(product);
  }
  return multiply_compound_quantities({a.value, single_unit_factor(a.unit)},
                                      {b.value, single_unit_factor(b.unit)});
}

CalcResult multiply_compound_quantities(const CompoundQuantity& a, const CompoundQuantity& b) {
  const Decimal product = TRY(multiply_above_zero(a.value, b.value));
  auto factors = unit_factors_pow_merge(a.factors, b.factors, 1);
  if (!factors) return error_out_of_range();
  // May still end in a single unit: newtons by metres have no rule above and become joules here,
  // while kilograms by hours stay a product.
  return simplify_unit_factors(product, *std::move(factors));
}

CalcResult multiply_into_unit(const Quantity& rate, UnitRow per, const Quantity& quantity) {
  return Quantity{TRY(multiply_above_zero(rate.value, TRY(in_unit(quantity, per)))), rate.unit};
}

CalcResult power_times_duration(const Quantity& power, const Decimal& seconds,
                                bool short_duration) {
  // Only kilowatts themselves count; any other unit of power, a larger one too, gives plain joules
  // or watt-hours.
  const bool kilo = power.unit.row == "kilowatts"_unit;
  const UnitRow energy = short_duration ? (kilo ? "kilojoules"_unit : "joules"_unit)
                                        : (kilo ? "kilowattHours"_unit : "wattHours"_unit);
  const Decimal watts = TRY(in_unit(power, "watts"_unit));
  // Watts times seconds are joules, which are divided by the joules in the energy unit: 2 kW for 3
  // hours are 2000 × 10800 / 3,600,000 = 6 kWh.
  return Quantity{TRY(scale_above_zero(watts, seconds, unit_at(energy).base_value)), {energy}};
}

Result<Decimal> convert_rate_units(const Decimal& rate, UnitQuotient from, UnitQuotient to) {
  // The denominator is converted the other way round, from the new unit to the old, because a
  // longer unit of time holds more. 10 m/s are 0.01 km/s, and 0.01 hours are 36 seconds, so 36
  // km/h.
  return convert_between_units(TRY(convert_between_units(rate, from.numerator, to.numerator)),
                               to.denominator, from.denominator);
}

Result<Decimal> convert_currency_rate(const TextUnitRate& rate, std::string_view currency,
                                      UnitRow per, const CurrencyRates& rates) {
  return convert_between_units(TRY(convert_currency(rate.value, rate.currency, currency, rates)),
                               per, rate.per.row);
}

bool is_screen_density(UnitQuotient units) {
  // Points, em and rem are lengths by type but are excluded like pixels, so pixels by one of them
  // are a ratio instead.
  const UnitRow length = units.denominator;
  return units.numerator == "pixel"_unit && unit_at(length).type == UnitType::Length &&
         length != "pixel"_unit && length != "point"_unit && length != "em"_unit &&
         length != "rem"_unit;
}

bool is_ratio(UnitQuotient units) {
  // Pixels and inches share a type, so without the second condition pixels per inch would pass for
  // a plain number.
  return unit_at(units.numerator).type == unit_at(units.denominator).type &&
         !is_screen_density(units);
}

Reading<Quantity> divide_by_screen_unit(const Decimal& pixels, const Quantity& divisor) {
  // A divisor of zero is left to the caller instead of being reported here.
  if (divisor.value.is_zero()) return not_mine;
  if (is_screen_density({"pixel"_unit, divisor.unit.row})) {
    const Decimal inches = TRY(in_unit(divisor, "inches"_unit));
    return Quantity{TRY(divide_above_zero(pixels, inches)), {"ppi"_unit}};
  }
  if (type_of(divisor) == UnitType::ScreenDensity) {
    const Decimal density = TRY(in_unit(divisor, "ppi"_unit));
    return Quantity{TRY(divide_above_zero(pixels, density)), {"inches"_unit}};
  }
  return not_mine;
}

// Gives only the unit and no number, so the rows have to match exactly: kilometres by km/h are
// hours, but miles by km/h are nothing, as the values would need converting first. Energy by power
// is matched by hand for the two pairs whose quotient is in hours.
std::optional<UnitRow> unit_of_quotient(UnitRow dividend, UnitRow divisor) {
  if (dividend == "kilowattHours"_unit && divisor == "kilowatts"_unit) return "hours"_unit;
  if (dividend == "wattHours"_unit && divisor == "watts"_unit) return "hours"_unit;
  const auto parts = split_per_unit(divisor);
  if (parts && parts->numerator == dividend) return parts->denominator;
  return std::nullopt;
}

}  // namespace calculator
