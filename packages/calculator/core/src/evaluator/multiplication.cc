/*
 * Multiplies two values by walking through a table of rules, each written for a pair of kinds and
 * tried with the operands in both orders. A rule can decline a pair, and the search goes on; a
 * result or an error ends it. The order of the table therefore matters: narrow cases stand before
 * the wider ones that would also take them. Many rules build their result with `like_product`,
 * which keeps the kind and unit of a model value, while products of units go to the unit
 * functions. Spans of time are often turned into seconds and sent through `multiply_values` once
 * more.
 */
#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/conversion.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

/// Whether it is so many of that type, or a price for each of them: 5 days, $25 an hour.
bool counts_in(const CalcValue& value, UnitType type) {
  const auto* amount = std::get_if<Quantity>(&value);
  const auto* price = std::get_if<TextUnitRate>(&value);
  return (amount != nullptr && type_of(amount->unit) == type) ||
         (price != nullptr && type_of(price->per) == type);
}

/// 60 km per hour × 2 hours are 120 km; × 2 kg it is a product of units.
CalcResult apply_rate(const UnitRate& rate, const Quantity& amount) {
  // The missing value must be caught first, as both ways below dereference it. If the amount is of
  // the denominator's type, it is converted and cancels: 60 km per hour × 30 minutes are 30 km.
  if (!rate.value) return error_division_by_zero();
  if (type_of(amount.unit) == type_of(rate.denominator)) {
    return multiply_into_unit({*rate.value, rate.numerator}, rate.denominator.row, amount);
  }
  return multiply_compound_quantities(as_compound(*KnownRate::from(rate)), as_compound(amount));
}

CalcResult multiply_rates(const UnitRate& l, const UnitRate& r) {
  const auto left = KnownRate::from(l), right = KnownRate::from(r);
  if (!left || !right) return error_division_by_zero();
  return multiply_compound_quantities(as_compound(*left), as_compound(*right));
}

// The amount is the model, so its unit survives: 5 km × 3 are 15 km. One without a magnitude is
// declined, not reported as an error.
template <class Amount>
constexpr auto scaled = [](const Number& factor, const Amount& amount) -> Reading<CalcValue> {
  const auto magnitude = value_magnitude(amount);
  if (!magnitude) return not_mine;
  return like_product(amount, *magnitude, factor.value);
};

// Starts the search again with the span as a quantity in seconds. This can't go round in circles,
// because the new pair no longer holds a `Timespan`.
template <class Amount>
constexpr auto over_time = [](const Timespan& span, const Amount& amount) {
  return multiply_values(as_quantity(span), amount);
};

/// Each rule also stands for its operands exchanged.
constexpr Rule<CalcValue> kProducts[] = {
    // 8 hours a day × 5 days a week are 40 hours a week.
    [](const KnownRate& l, const KnownRate& r) -> Reading<CalcValue> {
      // The inner units must be the very same: hours per day and days per week cancel the days,
      // and 8 × 5 gives 40. If the outer units are the same as well, everything would cancel, so
      // the pair is left to later rules.
      if (l.denominator.row != r.numerator.row || r.denominator.row == l.numerator.row) {
        return not_mine;
      }
      return like_product(UnitRate{0, l.numerator, r.denominator}, l.value, r.value);
    },
    scaled<Laptime>,
    [](const Percentage& share, const CalcValue& whole) -> CalcResult {
      return like_product(whole, TRY(magnitude_for(whole, "percent")), share.value);
    },
    // Of anything that isn't counted in time, 8 hours a day are a third.
    [](const KnownRate& rate, const CalcValue& whole) -> Reading<CalcValue> {
      const auto ratio = TRY(ratio_of_rate(rate));
      // Without the second test, 8 hours a day × 5 days would be a third of 5 days. Declined here,
      // the pair reaches `apply_rate` and gives 40 hours.
      if (!ratio || counts_in(whole, type_of(rate.denominator))) return not_mine;
      return like_product(whole, TRY(magnitude_for(whole, "multiplication")), *ratio);
    },
    [](const Number& factor, const Timespan& span) {
      // A span with months is multiplied as a quantity in seconds, so the result is no longer a
      // `Timespan`.
      if (span.months != 0) return multiply_values(as_quantity(span), factor);
      return like_product(span, span.seconds, factor.value);
    },
    [](const Timespan& span, const Quantity& amount) -> Reading<CalcValue> {
      // Has to stand before `over_time<Quantity>`, which would take power like any other quantity.
      if (unit_at(amount.unit.row).type != UnitType::Power) return not_mine;
      return power_times_duration(amount, span.seconds, false);
    },
    over_time<Quantity>,
    over_time<CompoundQuantity>,
    over_time<UnitRate>,
    over_time<TextUnitRate>,

    scaled<Quantity>,
    scaled<CompoundQuantity>,
    scaled<TextUnitQuantity>,
    scaled<UnitRate>,
    scaled<TextUnitRate>,
    [](const Quantity& l, const Quantity& r) { return multiply_units(l, r); },
    [](const CompoundQuantity& l, const Quantity& r) {
      return multiply_compound_quantities(l, as_compound(r));
    },
    [](const CompoundQuantity& l, const CompoundQuantity& r) {
      return multiply_compound_quantities(l, r);
    },
    [](const CompoundQuantity& l, const KnownRate& r) {
      return multiply_compound_quantities(l, as_compound(r));
    },
    [](const UnitRate& rate, const Quantity& amount) { return apply_rate(rate, amount); },
    [](const UnitRate& l, const UnitRate& r) { return multiply_rates(l, r); },
    // $25 an hour × 40 hours a week are $1,000 a week.
    [](const TextUnitRate& price, const KnownRate& rate) -> CalcResult {
      // The counted unit is brought to the one in the price: 2400 minutes a week become 40 hours
      // at $25 an hour, and the week stays as the new denominator.
      const Decimal units =
          TRY(convert_between_units(rate.value, rate.numerator.row, price.per.row));
      return like_product(TextUnitRate{0, price.currency, rate.denominator}, price.value, units);
    },
    [](const TextUnitRate& price, const Quantity& amount) -> CalcResult {
      // 90 minutes at $25 an hour are 1.5 × 25 = $37.50. An amount that can't be converted into
      // the price's unit is an error and ends the search.
      const Decimal units =
          TRY(convert_between_units(amount.value, amount.unit.row, price.per.row));
      return like_product(TextUnitQuantity{0, price.currency}, price.value, units);
    },
    [](const Pace& pace, const Quantity& distance) -> CalcResult {
      // The time comes out in minutes: 330 seconds per kilometre are 5.5 minutes, and 10 km take
      // 55.
      const Decimal minutes = TRY(checked_divide(pace.seconds, 60));
      return multiply_into_unit({minutes, {"minutes"_unit}}, pace.per.row, distance);
    },

    [](const BasedInteger& integer, const CalcValue& other) -> CalcResult {
      const Decimal factor = TRY(magnitude_for(other, "number"));
      const auto value = value_magnitude(integer);
      if (!value) return error_out_of_range();
      return like_product(integer, *value, factor);
    },
    // Such a number drops the other's unit.
    [](const FlaggedDecimal& number, const CalcValue& other) -> CalcResult {
      return like_product(Number{}, number.value, TRY(magnitude_for(other, "number")));
    },
};

}  // namespace

// Two plain numbers have no rule here; `apply_binary_operator` multiplies them itself.
CalcResult multiply_values(const CalcValue& left, const CalcValue& right) {
  for (const auto& rule : kProducts) {
    for (const auto& [l, r] : {std::pair(&left, &right), std::pair(&right, &left)}) {
      // Both orders of a rule are tried before the next rule, so its place in the table counts
      // more than the order of the operands.
      if (!rule.may_fit(*l, *r)) continue;
      if (auto product = TRY(rule(*l, *r))) return *std::move(product);
    }
  }
  return error_unrecognized("multiplication");
}

}  // namespace calculator
