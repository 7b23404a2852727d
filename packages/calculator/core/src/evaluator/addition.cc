// Sums and differences. The left operand's unit wins, but of two currencies the right one.
#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/convert_value.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

/// A span of time, or a quantity that may be one.
struct Duration {
  // Kept as a Result so that a failed conversion does not stop a rule from matching. The rules
  // unwrap it with TRY and so report the error itself.
  Result<Decimal> seconds;
  static std::optional<Duration> from(const CalcValue& value) {
    // Any Quantity is let in, whatever it measures; whether it can be read as seconds shows only
    // in the member above.
    if (!std::holds_alternative<Quantity>(value) && !ElapsedTime::from(value)) return std::nullopt;
    return Duration{quantity_as_seconds(value)};
  }
};

Result<Decimal> whole_number(const BasedInteger& integer) {
  // A 128-bit integer can be larger than a Decimal holds, and then there is no value.
  if (const auto value = Decimal::from_int128(integer.value)) return *value;
  return error_out_of_range();
}

CalcResult add_quantities(const Quantity& l, const Quantity& r, const Sum& sum) {
  const auto is_time = [](const Quantity& quantity) {
    return unit_at(quantity.unit.row).type == UnitType::Duration;
  };
  // Two units of time make a span of it.
  if (is_time(l) && l.unit.row != r.unit.row && is_time(metres_as_minutes(r))) {
    // 1 hour + 30 minutes is 3600 + 1800, a span of 5400 seconds. Two equal units skip this
    // branch, so 2 hours + 3 hours stay a quantity in hours.
    const Decimal seconds = TRY(quantity_as_seconds(l));
    return timespan_of(sum(seconds, TRY(quantity_as_seconds(r))));
  }
  const Decimal converted = TRY(convert_quantity(r, l.unit.row, sum.config));
  // A sum in ounces is marked as fixed when the right side is fixed or has another unit. Two
  // unfixed amounts in ounces leave the mark off.
  const bool beside_mass =
      l.unit.row == "ounces"_unit && (r.unit.fixed || r.unit.row != "ounces"_unit);
  const UnitRef unit{l.unit.row, l.unit.fixed || beside_mass};
  // The 0 only fills the pattern that gives the unit; the sum itself is passed beside it.
  return like(Quantity{0, unit}, sum(l.value, converted));
}

/// A quantity such as a speed, in the units of a rate.
Result<Decimal> convert_to_rate(const Quantity& quantity, const KnownRate& rate) {
  // No result means that the quantity's unit does not fit the rate's two units, which is reported
  // as an error on the units.
  const auto converted = convert_by_dimension_quotient(quantity.value, quantity.unit.row,
                                                       rate.numerator.row, rate.denominator.row);
  if (!converted) return error_incompatible_units();
  return *converted;
}

CalcResult add_frames(const Frametime& l, const Frametime& r, const Sum& sum) {
  // Frames of different rates are added by way of time: 30 frames at 30 a second are 1 second,
  // which is 24 frames on a left side that runs at 24.
  const Decimal seconds = TRY(checked_divide(r.frames, r.frame_rate));
  return like(l, sum(l.frames, TRY(checked_multiply(seconds, l.frame_rate))));
}

// Adds the two values as they stand, without any conversion, so it suits only pairs where one side
// has no unit or both have the same kind of value. like_right differs only in which side shapes
// the answer.
template <class Left, class Right>
constexpr auto like_left =
    [](const Left& l, const Right& r, const Sum& sum) { return like(l, sum(l.value, r.value)); };
template <class Left, class Right>
constexpr auto like_right =
    [](const Left& l, const Right& r, const Sum& sum) { return like(r, sum(l.value, r.value)); };

// Order matters where patterns overlap. The rule for two BasedIntegers comes before those that
// pair one with any CalcValue, and a new rule must likewise stand before the broader ones that
// would take its operands.
constexpr Rule<CalcValue, Sum> kSums[] = {
    [](const Date& l, const CalcValue& r, const Sum& sum) { return add_to_date(l.date, r, sum); },

    like_left<Percentage, Percentage>,
    // 200 + 10 % is 220.
    [](const CalcValue& l, const Percentage& r, const Sum& sum) -> CalcResult {
      // A percentage is held as a fraction and scales the left side: 200 - 10 % is 200 × (1 - 0.1)
      // = 180.
      const Decimal magnitude = TRY(magnitude_for(l, "percent"));
      return like_product(l, magnitude, TRY(sum(1, r.value)));
    },

    [](const PlainNumber& l, const PlainNumber& r, const Sum& sum) {
      return like(Number{}, sum(l.value, r.value));
    },
    like_right<Number, Quantity>,
    like_right<Number, TextUnitQuantity>,
    like_left<Quantity, Number>,
    [](const Quantity& l, const Quantity& r, const Sum& sum) { return add_quantities(l, r, sum); },
    [](const Quantity& l, const KnownRate& r, const Sum& sum) -> CalcResult {
      // The rate decides the units even though it stands on the right: the quantity is converted
      // to them before the sum.
      return like(UnitRate(r), sum(TRY(convert_to_rate(l, r)), r.value));
    },
    like_left<TextUnitQuantity, Number>,
    [](const TextUnitQuantity& l, const TextUnitQuantity& r, const Sum& sum) -> CalcResult {
      // The left amount is converted into the unit of the right one, yet it remains the first
      // argument of `sum`, so a difference keeps its sign.
      return like(r, sum(TRY(convert_to_unit_of(r, l, sum.config)), r.value));
    },
    [](const KnownRate& l, const Number& r, const Sum& sum) {
      return like(UnitRate(l), sum(l.value, r.value));
    },
    [](const KnownRate& l, const Quantity& r, const Sum& sum) -> CalcResult {
      return like(UnitRate(l), sum(l.value, TRY(convert_to_rate(r, l))));
    },
    [](const KnownRate& l, const KnownRate& r, const Sum& sum) -> CalcResult {
      // Both units of the right rate are converted to those of the left before the values meet.
      return like(UnitRate(l),
                  sum(l.value, TRY(convert_rate_units(r.value, r.units(), l.units()))));
    },
    like_left<TextUnitRate, Number>,
    [](const TextUnitRate& l, const TextUnitRate& r, const Sum& sum) -> CalcResult {
      return like(r, sum(TRY(convert_to_unit_of(r, l, sum.config)), r.value));
    },

    [](const BasedInteger& l, const BasedInteger& r, const Sum& sum) -> CalcResult {
      const Decimal left = TRY(whole_number(l));
      return like(l, sum(left, TRY(whole_number(r))));
    },
    [](const BasedInteger& l, const CalcValue& r, const Sum& sum) -> CalcResult {
      // The BasedInteger shapes the answer on whichever side it stands. The other operand is
      // reduced to its bare magnitude, so its unit does not reach the answer.
      const Decimal right = TRY(magnitude_for(r, "number"));
      return like(l, sum(TRY(whole_number(l)), right));
    },
    [](const CalcValue& l, const BasedInteger& r, const Sum& sum) -> CalcResult {
      const Decimal left = TRY(magnitude_for(l, "number"));
      return like(r, sum(left, TRY(whole_number(r))));
    },

    [](const Percentage& l, const PlainNumber& r, const Sum& sum) {
      // With the percentage on the left nothing is scaled: 10 % + 5 is 0.1 + 5 = 5.1.
      return like(Number{}, sum(l.value, r.value));
    },
    [](const Quantity& l, const Timespan& r, const Sum& sum) -> CalcResult {
      return timespan_of(sum(TRY(quantity_as_seconds(l)), r.seconds));
    },
    [](const Timespan& l, const CalcValue& r, const Sum& sum) {
      // This pattern takes every right operand, so the Duration rule below is reached only for
      // those that add_to_time_of_day leaves alone.
      return add_to_time_of_day(l, r, sum);
    },
    [](const Timespan& l, const Duration& r, const Sum& sum) -> CalcResult {
      // Passing on l.clock lets a time of day remain one after the sum.
      return timespan_of(sum(l.seconds, TRY(r.seconds)), l.clock);
    },
    [](const Laptime& l, const Duration& r, const Sum& sum) -> CalcResult {
      return like(l, sum(l.seconds, TRY(r.seconds)));
    },
    [](const Frametime& l, const Frametime& r, const Sum& sum) { return add_frames(l, r, sum); },
};

CalcResult combine(const CalcValue& left, const CalcValue& right, const Sum& sum) {
  // Differences come through here too, so they are also named "addition".
  return expect_answer(first_answer(kSums, left, right, sum), "addition");
}

}  // namespace

CalcResult add_values(const CalcValue& left, const CalcValue& right,
                      const CalculatorConfig& config) {
  return combine(left, right, {false, config});
}

CalcResult subtract_values(const CalcValue& left, const CalcValue& right,
                           const CalculatorConfig& config) {
  // Differences use the same rules as sums, and only this flag tells them apart. Each rule must
  // therefore give the left value to `sum` first.
  return combine(left, right, {true, config});
}

}  // namespace calculator
