/*
 * Converts a calculator value of whatever kind into a unit, a currency, a percentage, a plain
 * number or seconds. The kind of the value picks the path: quantities go through working days,
 * then the table of conversions between types, then the general conversion; rates and paces have
 * rules for speed and fuel before they are treated as products by dimension. Spans, lap times and
 * frames are reduced to seconds where the target allows it. An error at any step ends the
 * conversion and is returned.
 */
#include "units/convert_value.h"

#include <algorithm>

#include "units/conversion.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Seconds are one over hertz, and litres per kilometre one over kilometres per litre.
Result<Decimal> to_reciprocal(const Decimal& value, UnitRow from, UnitRow to) {
  // Works because the base units of both types are reciprocals: 2 seconds give 1 / 2 = 0.5 Hz.
  // Zero ends in a division by zero.
  const Decimal base = TRY(unit_value_to_base(unit_at(from), value));
  return unit_value_from_base(unit_at(to), TRY(checked_divide(1, base)));
}

/// Both are newtons times metres, but mean different things.
Result<Decimal> refuse(const Decimal&, UnitRow from, UnitRow to) {
  // The general conversion would refuse this pair as well; an entry of its own makes the error
  // name both types.
  return error_cannot_convert(unit_type_name(unit_at(from).type), unit_type_name(unit_at(to).type));
}

/// A minute of arc on the surface of the earth is a nautical mile.
Result<Decimal> angle_to_distance(const Decimal& value, UnitRow from, UnitRow to) {
  if (to != "nauticalMiles"_unit) return error_incompatible_units();
  // The number of arc minutes is returned as the number of nautical miles: 1 degree gives 60.
  // Other lengths are refused above, so the result needs no further scaling.
  return convert_between_units(value, from, "arcMinutes"_unit);
}
Result<Decimal> distance_to_angle(const Decimal& value, UnitRow from, UnitRow to) {
  if (from != "nauticalMiles"_unit) return error_incompatible_units();
  // The reverse reading: 60 nautical miles count as 60 arc minutes, which are 1 degree.
  return convert_between_units(value, "arcMinutes"_unit, to);
}

Result<Decimal> frequency_to_rotation(const Decimal& value, UnitRow from, UnitRow to) {
  // One hertz counts as one turn per second. Two conversions are needed because each of them stays
  // within one type; 60 Hz pass as 60 turns per second and become 3600 rpm.
  return convert_between_units(TRY(convert_between_units(value, from, "hertz"_unit)),
                               "revolutionsPerSecond"_unit, to);
}
Result<Decimal> rotation_to_frequency(const Decimal& value, UnitRow from, UnitRow to) {
  return convert_between_units(TRY(convert_between_units(value, from, "revolutionsPerSecond"_unit)),
                               "hertz"_unit, to);
}

// A rule for one direction between two types. The reverse needs its own entry, and a pair without
// an entry ends up in the general conversion, which refuses different types.
struct TypeConversion {
  UnitType from;
  UnitType to;
  Result<Decimal> (*convert)(const Decimal& value, UnitRow from, UnitRow to);
};
constexpr TypeConversion kTypeConversions[] = {
    {UnitType::Duration, UnitType::Frequency, to_reciprocal},
    {UnitType::Frequency, UnitType::Duration, to_reciprocal},
    {UnitType::Energy, UnitType::Torque, refuse},
    {UnitType::Torque, UnitType::Energy, refuse},
    {UnitType::Angle, UnitType::Length, angle_to_distance},
    {UnitType::Length, UnitType::Angle, distance_to_angle},
    {UnitType::FuelConsumption, UnitType::FuelEconomy, to_reciprocal},
    {UnitType::FuelEconomy, UnitType::FuelConsumption, to_reciprocal},
    {UnitType::Frequency, UnitType::AngularVelocity, frequency_to_rotation},
    {UnitType::AngularVelocity, UnitType::Frequency, rotation_to_frequency},
};

bool is_shorter_than_a_day(const Unit& unit) {
  // The base value of a duration is its length in seconds. A day itself isn't shorter than a day,
  // so working days into days don't use the working hours.
  return unit.type == UnitType::Duration && unit.base_value < kSecondsPerDay;
}

Result<Decimal> convert_magnitude(const Decimal& value, UnitRow from, UnitRow to,
                                  const ConversionSettings& settings) {
  const Unit& source = unit_at(from);
  const Unit& target = unit_at(to);
  // In hours, a working day has only those that are worked.
  if (from == "weekdays"_unit && is_shorter_than_a_day(target)) {
    // With 8 working hours a day has 8 × 3600 = 28800 seconds, so 2 working days are 57600
    // seconds, or 16 hours.
    const Decimal day = TRY(checked_multiply(settings.work_hours_per_day, kSecondsPerHour));
    return scale_above_zero(value, day, target.base_value);
  }
  if (to == "weekdays"_unit && is_shorter_than_a_day(source)) {
    const Decimal day = TRY(checked_multiply(settings.work_hours_per_day, kSecondsPerHour));
    // The same the other way round: 16 × 3600 / 28800 = 2 working days.
    return scale_above_zero(value, source.base_value, day);
  }
  // Has to come before the general conversion, which fails on units of different types.
  for (const TypeConversion& conversion : kTypeConversions) {
    if (conversion.from == source.type && conversion.to == target.type) {
      return conversion.convert(value, from, to);
    }
  }
  return convert_units_with_em(value, from, to, settings.rem_to_px);
}

/// Pints and gallons are shown with six places, unless nothing would be left.
Decimal round_for_unit(const Decimal& value, UnitRow unit) {
  constexpr UnitRow kRounded[] = {"pints"_unit, "gallons"_unit, "imperialPints"_unit,
                                  "imperialGallons"_unit};
  if (std::ranges::find(kRounded, unit) == std::end(kRounded)) return value;
  const Decimal rounded = value.round(6, Rounding::HalfAwayFromZero);
  // One microliter is about 0.00000026 gallons, which six places would turn into 0, so the full
  // value is kept.
  return rounded.is_zero() ? value : rounded;
}

CalcResult convert_quantity(const Quantity& quantity, UnitRef wanted,
                            const ConversionSettings& settings) {
  // Comes before the conversion because it may replace a row on either side: with pints as the
  // target, 16 ounces become fluid ounces and give 1 pint. From here on the rows returned count,
  // not the ones passed in.
  const auto [from, to] = prefer_fluid_ounces(quantity.unit, wanted, settings.system);
  const Decimal value = TRY(convert_magnitude(quantity.value, from.row, to.row, settings));
  // Ounces that come from another unit are known to be a mass.
  const bool is_mass = to.row == "ounces"_unit && (from.fixed || from.row != "ounces"_unit);
  // A mark that the target already has is kept. Fluid ounces are another row and don't get the
  // mark here.
  return Quantity{round_for_unit(value, to.row), {to.row, to.fixed || is_mass}};
}

CalcResult convert_product(const CalcValue& value, UnitRef target) {
  const auto* product = std::get_if<CompoundQuantity>(&value);
  // Only products are checked here, although rates arrive as well. A unit that has no dimension
  // equals none, so a product is refused for it.
  if (product && TRY(dimension_of(product->factors)) != unit_at(target.row).dimension) {
    return error_incompatible_units();
  }
  return Quantity{TRY(from_base_amount(TRY(base_amount(value)), target.row)), target};
}

CalcResult convert_rate(const UnitRate& rate, UnitRef target, const ConversionSettings& settings) {
  // A rate can lack its value, which is reported as a division by zero.
  if (!rate.value) return error_division_by_zero();
  const Unit& numerator = unit_at(rate.numerator.row);
  const Unit& denominator = unit_at(rate.denominator.row);
  const Unit& wanted = unit_at(target.row);
  // Time per distance is the inverse of a speed, so it is turned over instead of scaled. For 5
  // minutes per kilometer, 1000 m / 300 s are 3.33 m/s, or 12 km/h.
  if (numerator.type == UnitType::Duration && denominator.type == UnitType::Length &&
      wanted.type == UnitType::Speed) {
    const Decimal seconds = TRY(unit_value_to_base(numerator, *rate.value));
    const Decimal meters = TRY(unit_value_to_base(denominator, 1));
    return Quantity{TRY(unit_value_from_base(wanted, TRY(checked_divide(meters, seconds)))),
                    target};
  }
  if (wanted.type == UnitType::FuelConsumption || wanted.type == UnitType::FuelEconomy) {
    const auto fuel =
        fuel_quantity_from_rate(*rate.value, rate.numerator.row, rate.denominator.row);
    // The quantity is in kilometers per litre or litres per kilometer, and the table of types
    // handles a target of the opposite kind: 20 km/L give 0.05 L/km, then 5 L/100km. A rate that
    // isn't about fuel goes on to the conversion by dimension.
    if (fuel) return convert_quantity(*fuel, target, settings);
  }
  return convert_product(rate, target);
}

CalcResult convert_seconds(const Decimal& seconds, UnitRef target) {
  return Quantity{TRY(convert_between_units(seconds, "seconds"_unit, target.row)), target};
}

CalcResult convert_timespan(const Timespan& span, UnitRef target) {
  // Months differ in length, so a span that knows its months answers from them and not from its
  // seconds: 18 months are exactly 1.5 years. Other targets, and spans without months, use the
  // seconds.
  if (span.months != 0 && target.row == "months"_unit) return Quantity{span.months, target};
  if (span.months != 0 && target.row == "years"_unit) {
    return Quantity{TRY(checked_divide(span.months, 12)), target};
  }
  return convert_seconds(span.seconds, target);
}

CalcResult convert_frames(const Frametime& time, UnitRef target) {
  // Frames become time only through their rate: 48 frames at 24 a second are 2 seconds. The check
  // for a positive rate also keeps zero out of the division. Otherwise the count is converted as a
  // number of frames.
  if (unit_at(target.row).type == UnitType::Duration && time.frame_rate.is_positive()) {
    return convert_seconds(TRY(checked_divide(time.frames, time.frame_rate)), target);
  }
  return Quantity{TRY(convert_between_units(time.frames, "frames"_unit, target.row)), target};
}

}  // namespace

CalcResult convert_to_unit(const CalcValue& value, UnitRef target,
                           const ConversionSettings& settings) {
  // The generic lambda takes the kinds that no other one matches, such as plain numbers. A new
  // kind of value would therefore compile without a rule and be refused at run time.
  return std::visit(
      Overloaded{
          [&](const Quantity& quantity) { return convert_quantity(quantity, target, settings); },
          [&](const CompoundQuantity& quantity) { return convert_product(quantity, target); },
          [&](const UnitRate& rate) { return convert_rate(rate, target, settings); },
          [&](const Pace& pace) {
            // A pace is passed on as a rate of seconds per its distance, so the inversion into a
            // speed is written only once.
            return convert_rate({pace.seconds, {"seconds"_unit}, pace.per}, target, settings);
          },
          [&](const Timespan& span) { return convert_timespan(span, target); },
          [&](const Laptime& lap) { return convert_seconds(lap.seconds, target); },
          [&](const Frametime& time) { return convert_frames(time, target); },
          [](const auto&) -> CalcResult { return error_incompatible_units(); },
      },
      value);
}

CalcResult convert_to_currency(const CalcValue& value, std::string_view code,
                               const CurrencyRates& rates) {
  // Numbers without a currency just get the code, and no exchange rate is looked up for them.
  // Money is converted from its own currency, and other kinds are refused.
  return std::visit(
      Overloaded{
          [&](const Number& number) -> CalcResult {
            return TextUnitQuantity{number.value, std::string(code)};
          },
          [&](const FlaggedDecimal& number) -> CalcResult {
            return TextUnitQuantity{number.value, std::string(code)};
          },
          [&](const TextUnitQuantity& money) -> CalcResult {
            return TextUnitQuantity{TRY(convert_currency(money.value, money.unit, code, rates)),
                                    std::string(code)};
          },
          [&](const TextUnitRate& price) -> CalcResult {
            // Only the money is converted; what the price is per stays as it was.
            return TextUnitRate{TRY(convert_currency(price.value, price.currency, code, rates)),
                                std::string(code), price.per};
          },
          [](const auto&) -> CalcResult { return error_incompatible_units(); },
      },
      value);
}

CalcResult to_percentage_value(const CalcValue& value) {
  if (std::holds_alternative<Number>(value) || std::holds_alternative<Percentage>(value) ||
      std::holds_alternative<FlaggedDecimal>(value)) {
    // The magnitude gets a new meaning but isn't scaled: 5 becomes 5%, not 500%.
    return Percentage{*value_magnitude(value)};
  }
  return error_unrecognized("percent");
}

CalcResult to_scientific_value(const CalcValue& value) {
  // The unit is dropped and only the magnitude survives. A value that has none is an error.
  if (const auto magnitude = value_magnitude(value)) return Number{*magnitude};
  return error_unrecognized("sci");
}

CalcResult duration_to_seconds_value(const CalcValue& value) {
  if (std::holds_alternative<Timespan>(value) || std::holds_alternative<Laptime>(value)) {
    // Spans and lap times are returned as they are, so a lap time isn't turned into a span.
    return value;
  }
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_incompatible_units();
  // A quantity that isn't a duration fails in this conversion, because its type differs from that
  // of seconds.
  return Timespan{TRY(convert_between_units(quantity->value, quantity->unit.row, "seconds"_unit))};
}

// Changes the unit without touching the number, so 5 meters are read as 5 minutes. It works on a
// copy, and quantities in other units pass unchanged.
Quantity metres_as_minutes(Quantity quantity) {
  if (quantity.unit.row == "meters"_unit) quantity.unit = {"minutes"_unit};
  return quantity;
}

Result<Decimal> quantity_as_seconds(const CalcValue& value) {
  if (const auto* span = std::get_if<Timespan>(&value)) return span->seconds;
  if (const auto* lap = std::get_if<Laptime>(&value)) return lap->seconds;
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_incompatible_units();
  // Unlike the function above that yields a timespan, this one accepts meters: a quantity of 5
  // gives 300 seconds. Other units that aren't durations still fail in the conversion.
  const Quantity time = metres_as_minutes(*quantity);
  return convert_between_units(time.value, time.unit.row, "seconds"_unit);
}

}  // namespace calculator
