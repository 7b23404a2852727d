/*
 * Divides any two calculator values by trying a table of rules in order, where each rule names the
 * operand types it takes and may answer not_mine to pass the pair on. Most rules end in
 * like_quotient, which gets a model value that sets the kind and unit of the result, or in
 * divide_compounds, which merges unit factors. Some rewrite an operand, such as a span as a
 * quantity, and call divide_values again so that the whole table applies to the new pair. Order is
 * therefore part of the logic: narrow rules must stand above the general ones that take whatever
 * is left.
 */
#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

using Config = CalculatorConfig;

UnitType type_of(const Quantity& quantity) { return type_of(quantity.unit); }

CalcResult ratio(const Decimal& dividend, const Decimal& divisor) {
  return like_quotient(Number{}, dividend, divisor);
}

// The 0 in the model is a placeholder; only the unit of the model matters to the caller.
CalcResult quotient_in(UnitRow unit, const Decimal& dividend, const Decimal& divisor) {
  return like_quotient(Quantity{0, {unit}}, dividend, divisor);
}

// The power -1 puts the divisor's factors below the dividend's: 10 km / 2 h has the value 5 with
// km to the power 1 and h to the power -1. Factors that cannot be merged make the result out of
// range.
CalcResult divide_compounds(const CompoundQuantity& l, const CompoundQuantity& r) {
  const Decimal quotient = TRY(divide_above_zero(l.value, r.value));
  auto factors = unit_factors_pow_merge(l.factors, r.factors, -1);
  if (!factors) return error_out_of_range();
  return simplify_unit_factors(quotient, *std::move(factors));
}

/// Pixels, of which an "em" has as many as the settings say, by a length or a screen density.
Reading<CalcValue> divide_screen_size(const Quantity& l, const Quantity& r, const Config& config) {
  const UnitRow unit = l.unit.row;
  const bool relative = unit == "em"_unit || unit == "rem"_unit;
  if (!relative && unit != "pixel"_unit) return not_mine;
  // At 16 pixels per em, 2 em count as 32 pixels; a value already in pixels is taken as it is.
  const Decimal pixels = relative ? TRY(checked_multiply(l.value, config.rem_to_px_rate)) : l.value;
  // No size is not an error here: the pair goes on to the later rules, while a real failure ends
  // the division.
  if (const auto size = TRY(divide_by_screen_unit(pixels, r))) return *size;
  return not_mine;
}

/// 300 km at 30 miles per gallon are some gallons.
Reading<CalcValue> divide_by_fuel_economy(const Quantity& l, const Quantity& r, const Config&) {
  const auto economy = convert_fuel_economy(r.value, r.unit.row);
  if (!economy || type_of(UnitRef{economy->numerator}) != type_of(l)) return not_mine;
  // The distance must be in the economy's own unit before dividing: 300 km are about 186.4 miles,
  // and by 30 miles per gallon that makes about 6.2 gallons.
  const Decimal amount = TRY(convert_between_units(l.value, l.unit.row, economy->numerator));
  return quotient_in(economy->denominator, amount, economy->value);
}

/// 5 gallons over 100 miles are no area, 18 kWh over 100 km no force, 52 kcal in 100 g no dose of
/// radiation. Electricity over time is power.
bool is_consumption(UnitRow used, UnitRow whole) {
  const UnitType per = unit_at(whole).type;
  const bool fuel =
      used == "liters"_unit || used == "gallons"_unit || used == "imperialGallons"_unit;
  const bool electricity = used == "kilowattHours"_unit || used == "wattHours"_unit;
  const bool food = used == "kilocalories"_unit || used == "calories"_unit;
  // Duration is left out on purpose, so electricity over time does not count as consumption, while
  // food adds it back below: kilocalories per day are a rate.
  const bool goods = per == UnitType::Length || per == UnitType::Area || per == UnitType::Volume ||
                     per == UnitType::Mass || per == UnitType::Temperature;
  return (fuel && (whole == "kilometers"_unit || whole == "miles"_unit)) ||
         (electricity && goods) || (food && (goods || per == UnitType::Duration));
}

/// Hours, weeks, days and minutes that are divided become a span of time.
CalcResult divide_quantity(const Quantity& l, const Decimal& divisor) {
  // 3 hours / 2 go through seconds: 10800 / 2 = 5400, returned as a span. Quantities in units
  // outside this list, seconds among them, keep their unit.
  for (const UnitRow unit : {"hours"_unit, "weeks"_unit, "days"_unit, "minutes"_unit}) {
    if (l.unit.row == unit) {
      const Decimal seconds = TRY(checked_multiply(l.value, unit_at(unit).base_value));
      return timespan_of(checked_divide(seconds, divisor));
    }
  }
  return like_quotient(l, l.value, divisor);
}

/// The span in the largest unit that it fills.
Quantity in_largest_unit(const Timespan& span) {
  // The units run from large to small, so the first that fits is the largest: 36 hours become 1.5
  // days, and 10 days about 1.43 weeks. The absolute value lets negative spans pick the same unit.
  // Spans under a minute are left to as_quantity.
  for (const UnitRow unit : {"weeks"_unit, "days"_unit, "hours"_unit, "minutes"_unit}) {
    const Decimal& seconds = unit_at(unit).base_value;
    if (span.seconds.abs() >= seconds) return {*checked_divide(span.seconds, seconds), {unit}};
  }
  return as_quantity(span);
}

// The left value is its own model, so the result keeps its kind and unit. A percentage holds its
// fraction, so 10 km / 50% divides by 0.5 and gives 20 km.
template <class Amount, class Divisor>
constexpr auto scaled = [](const Amount& l, const Divisor& r, const Config&) -> Reading<CalcValue> {
  const auto magnitude = value_magnitude(l);
  if (!magnitude) return not_mine;
  return like_quotient(l, *magnitude, r.value);
};

// The span is turned into a quantity and divided again, so 100 km over 7200 seconds is handled as
// 100 km / 2 hours. Spans with months and clock times are not taken.
template <class Amount>
constexpr auto over_time =
    [](const Amount& l, const Timespan& r, const Config& config) -> Reading<CalcValue> {
  if (r.months != 0 || r.clock) return not_mine;
  return divide_values(l, in_largest_unit(r), config);
};

// The first rule that answers wins, so moving an entry can change results. Where several rules
// take the same two types, each one but the last must be able to decline.
constexpr Rule<CalcValue, Config> kQuotients[] = {
    // $1,000 a week / 40 hours a week are $25 an hour.
    [](const TextUnitRate& l, const KnownRate& r, const Config&) -> Reading<CalcValue> {
      if (type_of(l.per) != type_of(r.denominator)) return not_mine;
      // The units are swapped because they are denominators: 40 hours a week, wanted per day, are
      // 40 days expressed in weeks, about 5.71 hours a day.
      const Decimal amount = TRY(convert_between_units(r.value, l.per.row, r.denominator.row));
      return like_quotient(TextUnitRate{0, l.currency, r.numerator}, l.value, amount);
    },
    [](const CalcValue& l, const KnownRate& r, const Config& config) -> Reading<CalcValue> {
      // A rate that comes down to a plain ratio divides like that number, whatever stands on the
      // left. This has to come before the rules that keep a rate's units.
      const auto ratio = TRY(ratio_of_rate(r));
      if (!ratio) return not_mine;
      return divide_values(l, Number{*ratio}, config);
    },
    scaled<Percentage, Number>,
    [](const Quantity& l, const Number& r, const Config&) { return divide_quantity(l, r.value); },
    scaled<CompoundQuantity, Number>,
    scaled<TextUnitQuantity, Number>,
    scaled<UnitRate, Number>,
    scaled<TextUnitRate, Number>,
    [](const Timespan& l, const Number& r, const Config& config) {
      // The line below reads only the seconds, so a span with months has to be divided as a
      // quantity instead.
      if (l.months != 0) return divide_values(as_quantity(l), r, config);
      return like_quotient(l, l.seconds, r.value);
    },
    scaled<Laptime, Number>,

    scaled<Quantity, Percentage>,
    scaled<CompoundQuantity, Percentage>,
    scaled<TextUnitQuantity, Percentage>,
    scaled<TextUnitRate, Percentage>,
    scaled<Timespan, Percentage>,
    scaled<UnitRate, Percentage>,
    [](const Percentage& l, const Percentage& r, const Config&) { return ratio(l.value, r.value); },

    [](const Number& l, const Quantity& r, const Config&) {
      // A number enters as a compound without factors, so 10 / 2 s leaves 5 with s to the power
      // -1.
      return divide_compounds({l.value, {}}, as_compound(r));
    },
    [](const Quantity& l, const Quantity& r, const Config& config) {
      return divide_screen_size(l, r, config);
    },
    [](const Quantity& l, const Quantity& r, const Config& config) -> Reading<CalcValue> {
      // 1 km / 500 m converts the divisor to 0.5 km and gives 2. Every pair of one kind that gets
      // here is settled here, so the later rules for two quantities see only different kinds.
      if (type_of(l) != type_of(r)) return not_mine;
      return ratio(l.value, TRY(convert_quantity(r, l.unit.row, config)));
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      const auto unit = unit_of_quotient(l.unit.row, r.unit.row);
      // A zero divisor is passed on, not reported, so that the rule for unit-only rates further
      // down can take it.
      if (!unit || r.value.is_zero()) return not_mine;
      return quotient_in(*unit, l.value, r.value);
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      if (l.unit.row != "kilowattHours"_unit || r.unit.row != "hours"_unit || r.value.is_zero()) {
        return not_mine;
      }
      return quotient_in("kilowatts"_unit, l.value, r.value);
    },
    [](const Quantity& l, const Quantity& r, const Config& config) {
      return divide_by_fuel_economy(l, r, config);
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      // 240 frames at 24 frames per second last 10 seconds.
      if (type_of(l) != UnitType::Frames || type_of(r) != UnitType::FrameRate) return not_mine;
      return quotient_in("seconds"_unit, l.value, r.value);
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      if (type_of(l) != UnitType::DataTransfer || type_of(r) != UnitType::DataStorage) {
        return not_mine;
      }
      // Both sides go to base units first, so that prefixes such as kilo and mega cancel before
      // the result is given in hertz.
      const Decimal speed = TRY(checked_multiply(l.value, unit_at(l.unit.row).base_value));
      const Decimal size = TRY(checked_multiply(r.value, unit_at(r.unit.row).base_value));
      return quotient_in("hertz"_unit, speed, size);
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      // A zero divisor of another kind gives a rate with both units but no amount, which is why
      // the rules above that check for zero decline it.
      if (!r.value.is_zero()) return not_mine;
      return UnitRate{std::nullopt, l.unit, r.unit};
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      const auto unit = find_unit_by_symbol_quotient(l.unit.row, r.unit.row);
      // A matching unit of any other type is ignored here, and the pair goes on to the rules
      // below.
      if (!unit || unit_at(*unit).type != UnitType::FuelConsumption) return not_mine;
      return quotient_in(*unit, l.value, r.value);
    },
    [](const Quantity& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      // Both units are kept side by side instead of being merged: 5 gallons / 100 miles are 0.05
      // gallons per mile.
      if (!is_consumption(l.unit.row, r.unit.row)) return not_mine;
      return like_quotient(UnitRate{Decimal(), l.unit, r.unit}, l.value, r.value);
    },
    [](const Quantity& l, const Quantity& r, const Config&) {
      // This one never declines, so a new rule for two quantities has to stand above it to be
      // reached.
      return divide_compounds(as_compound(l), as_compound(r));
    },
    [](const CompoundQuantity& l, const Quantity& r, const Config&) {
      return divide_compounds(l, as_compound(r));
    },
    [](const TextUnitQuantity& l, const Quantity& r, const Config&) {
      return like_quotient(TextUnitRate{0, l.unit, r.unit}, l.value, r.value);
    },
    [](const KnownRate& l, const Quantity& r, const Config&) {
      return divide_compounds(as_compound(l), as_compound(r));
    },
    [](const TextUnitRate& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      // $1,000 a week / 40 hours gives 1000 / 40, or $25 an hour. The week does not enter the
      // number; the divisor's unit takes its place.
      if (type_of(l.per) != UnitType::Duration || type_of(r) != UnitType::Duration) return not_mine;
      return like_quotient(TextUnitRate{0, l.currency, r.unit}, l.value, r.value);
    },
    // Nobody needs two seconds for a meter: "45:30 / 10 km" has minutes and seconds, "3:30 / 42 km"
    // has hours.
    [](const Timespan& l, const Quantity& r, const Config&) -> Reading<CalcValue> {
      if (!l.clock || type_of(r) != UnitType::Length || r.value.is_zero()) return not_mine;
      // A clock time is held as hours and minutes. 45:30 is 163800 seconds, so over 10 km it gives
      // 16380 a kilometer, above the limit of 2000; divided by 60 that is 273 seconds, or 4:33.
      // 3:30 over 42 km gives 300 seconds, or 5:00, and stays.
      const Decimal pace = TRY(checked_divide(l.seconds, r.value));
      const Decimal slowest = TRY(checked_multiply(unit_at(r.unit.row).base_value, 2));
      return Pace{pace > slowest ? TRY(checked_divide(pace, 60)) : pace, r.unit};
    },
    [](const Timespan& l, const Quantity& r, const Config& config) {
      // Spans that are no pace are divided again as quantities. The left side is then no longer a
      // span, so this rule cannot call itself without end.
      return divide_values(as_quantity(l), r, config);
    },

    [](const Number& l, const CompoundQuantity& r, const Config&) {
      return divide_compounds({l.value, {}}, r);
    },
    [](const Quantity& l, const CompoundQuantity& r, const Config&) {
      return divide_compounds(as_compound(l), r);
    },
    [](const CompoundQuantity& l, const CompoundQuantity& r, const Config&) {
      return divide_compounds(l, r);
    },

    [](const TextUnitQuantity& l, const TextUnitQuantity& r, const Config& config) -> CalcResult {
      return ratio(l.value, TRY(convert_currency(r.value, r.unit, l.unit, config.currency_rates)));
    },

    [](const Number& l, const KnownRate& r, const Config&) {
      // Dividing by a rate turns it over, so its units change places: 100 / 50 km per hour are 2
      // hours per km.
      return like_quotient(UnitRate{Decimal(), r.denominator, r.numerator}, l.value, r.value);
    },
    // 120 km at 60 km per hour are 2 hours.
    [](const Quantity& l, const KnownRate& r, const Config&) -> CalcResult {
      // Only when the kinds match does the numerator cancel; otherwise all units are kept as
      // factors.
      if (type_of(l) != type_of(r.numerator)) {
        return divide_compounds(as_compound(l), as_compound(r));
      }
      const Decimal amount = TRY(convert_between_units(l.value, l.unit.row, r.numerator.row));
      return like_quotient(Quantity{0, r.denominator}, amount, r.value);
    },
    [](const KnownRate& l, const KnownRate& r, const Config&) -> CalcResult {
      // Both parts have to match in kind for a plain ratio. The right rate is then converted to
      // the left one's units, so 100 km/h / 50 km/h is 2.
      if (type_of(l.numerator) != type_of(r.numerator) ||
          type_of(l.denominator) != type_of(r.denominator)) {
        return divide_compounds(as_compound(l), as_compound(r));
      }
      return ratio(l.value, TRY(convert_rate_units(r.value, r.units(), l.units())));
    },
    [](const TextUnitQuantity& l, const TextUnitRate& r, const Config& config) -> CalcResult {
      // The price is brought to the currency of the amount, so the money cancels: $60 / $20 an
      // hour are 3 hours.
      const Decimal price =
          TRY(convert_currency(r.value, r.currency, l.unit, config.currency_rates));
      return like_quotient(Quantity{0, r.per}, l.value, price);
    },
    [](const TextUnitRate& l, const TextUnitRate& r, const Config& config) -> CalcResult {
      return ratio(l.value,
                   TRY(convert_currency_rate(r, l.currency, l.per.row, config.currency_rates)));
    },

    [](const Timespan& l, const Timespan& r, const Config&) { return ratio(l.seconds, r.seconds); },
    [](const Laptime& l, const Laptime& r, const Config&) { return ratio(l.seconds, r.seconds); },

    // A number by anything else is a number.
    [](const PlainNumber& l, const CalcValue& r, const Config&) -> CalcResult {
      // Standing this late, it gets only what the rules for numbers by units have not answered.
      // The divisor's unit is dropped.
      return ratio(l.value, TRY(magnitude_for(r, "operand")));
    },
    [](const BasedInteger& l, const CalcValue& r, const Config&) -> CalcResult {
      const auto [dividend, divisor] = TRY(operands_as_numbers(l, r));
      return ratio(dividend, divisor);
    },
    over_time<Quantity>,
    over_time<CompoundQuantity>,
    over_time<TextUnitQuantity>,
    over_time<UnitRate>,
};

}  // namespace

// When no rule answers, the result is an error that names the division. Rules also come back here
// with a rewritten operand, which must bring the pair closer to an answer.
CalcResult divide_values(const CalcValue& left, const CalcValue& right, const Config& config) {
  return expect_answer(first_answer(kQuotients, left, right, config), "division");
}

}  // namespace calculator
