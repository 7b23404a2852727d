// The sizes of values, measured in each other's units.
#include <cmath>

#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_factors.h"
#include "units/unit_literal.h"
#include "units/unit_products.h"

namespace calculator {
namespace {

/// Money beside other money. Exchange rates are rounded, so that equal amounts of two currencies
/// come out a little different.
Decimal without_rounding(const Decimal& converted, const Decimal& target) {
  // The target itself is returned, not just something close to it, so that a later comparison
  // finds the two equal and a difference is exactly zero.
  return equal_but_for_rounding(converted.to_double(), target.to_double()) ? target : converted;
}

/// The right value in the unit of the left one.
constexpr Rule<Decimal, CalculatorConfig> kMeasures[] = {
    [](const Quantity& target, const Quantity& value, const CalculatorConfig& config) {
      return convert_quantity(value, target.unit.row, config);
    },
    [](const Quantity& target, const ElapsedTime& time,
       const CalculatorConfig&) -> Result<Decimal> {
      const Unit& unit = unit_at(target.unit.row);
      // The unit is checked before the division, since a number of seconds means nothing in
      // kilometres. The base value serves as the unit's length in seconds: 7200 seconds in hours
      // are 7200 ÷ 3600 = 2.
      if (unit.type != UnitType::Duration) return error_incompatible_units();
      return checked_divide(time.seconds, unit.base_value);
    },
    [](const ElapsedTime&, const Quantity& value, const CalculatorConfig&) {
      return quantity_as_seconds(value);
    },
    [](const TextUnitQuantity& target, const TextUnitQuantity& money,
       const CalculatorConfig& config) -> Result<Decimal> {
      // Money in the same currency is returned untouched, so it needs no exchange rate and can't
      // be taken for equal to the target when it differs by a tiny amount.
      if (money.unit == target.unit) return money.value;
      const auto& rates = config.currency_rates;
      return without_rounding(TRY(convert_currency(money.value, money.unit, target.unit, rates)),
                              target.value);
    },
    [](const KnownRate& target, const KnownRate& rate, const CalculatorConfig&) {
      return convert_rate_units(rate.value, rate.units(), target.units());
    },
    [](const KnownRate& target, const Quantity& speed, const CalculatorConfig&) {
      return convert_by_dimension_quotient(speed.value, speed.unit.row, target.numerator.row,
                                           target.denominator.row);
    },
    [](const Quantity& target, const KnownRate& rate, const CalculatorConfig&) -> Result<Decimal> {
      // The target's unit enters with the power −1, so the dimensions cancel when it measures the
      // same thing as the rate. For 36 km per hour in metres per second, 36 × 1000 ÷ 3600 leaves
      // 10.
      const UnitFactor ratio[] = {{rate.numerator, 1}, {rate.denominator, -1}, {target.unit, -1}};
      return as_ratio(rate.value, ratio);
    },
    [](const Pace& target, const Pace& pace, const CalculatorConfig&) {
      // Both paces count seconds, so only the distance changes: 300 seconds per kilometre are
      // about 483 per mile.
      constexpr UnitRow kSeconds = "seconds"_unit;
      return convert_rate_units(pace.seconds, {kSeconds, pace.per.row}, {kSeconds, target.per.row});
    },
    [](const TextUnitRate& target, const TextUnitRate& price,
       const CalculatorConfig& config) -> Result<Decimal> {
      const Decimal converted =
          TRY(convert_currency_rate(price, target.currency, target.per.row, config.currency_rates));
      // Within one currency only the unit after "per" was converted, so no exchange rate has
      // blurred the result, and a small difference from the target is kept as a real one.
      return price.currency == target.currency ? converted
                                               : without_rounding(converted, target.value);
    },
};

bool same_type(UnitRow a, UnitRow b) { return unit_at(a).type == unit_at(b).type; }

/// Whether the measures above are sure to fit. Lengths beside times are not: they are minutes in a
/// sum alone.
bool of_one_kind(const CalcValue& a, const CalcValue& b) {
  // Two quantities need units of one type. A single quantity needs a duration as its unit and an
  // elapsed time beside it. With no quantity at all, both must be amounts of money; rates give
  // false here, and `comparable_magnitude` deals with them before and after this test.
  const auto* first = std::get_if<Quantity>(&a);
  const auto* second = std::get_if<Quantity>(&b);
  if (first && second) return same_type(first->unit.row, second->unit.row);
  if (first || second) {
    const Quantity& quantity = first ? *first : *second;
    return unit_at(quantity.unit.row).type == UnitType::Duration &&
           ElapsedTime::from(first ? b : a).has_value();
  }
  return std::holds_alternative<TextUnitQuantity>(a) && std::holds_alternative<TextUnitQuantity>(b);
}

/// What a rate counts: 10 MB/s are 10 MB every second.
CalcValue counted_amount(const CalcValue& value) {
  // Some quantities have a single unit that is itself a quotient; they are split as well and keep
  // their number with the numerator alone. A value that counts nothing per unit comes back
  // unchanged.
  if (const auto rate = KnownRate::from(value)) return Quantity{rate->value, rate->numerator};
  if (const auto* rate = std::get_if<TextUnitRate>(&value)) {
    return TextUnitQuantity{rate->value, rate->currency};
  }
  if (const auto* quantity = std::get_if<Quantity>(&value)) {
    if (const auto parts = split_per_unit(quantity->unit.row)) {
      return Quantity{quantity->value, {parts->numerator}};
    }
  }
  return value;
}

/// Whether so small a result may have lost digits, or all of them.
bool may_be_cut_short(const Decimal& result) {
  // At the largest scale there is no room for further decimal places, and a mantissa below 10^12
  // has at most 12 digits left. A true zero is caught as well, which does no harm: `small_result`
  // finds that the double is zero too and keeps the decimal.
  constexpr std::uint64_t kManyDigits = 1'000'000'000'000;
  return result.is_zero() ||
         (result.scale() == Decimal::kMaxScale && result.mantissa() < kManyDigits);
}

/// A small result as a decimal and as a double, which has all its digits.
CalcResult small_result(const CalcValue& model, const Decimal& rounded, double value) {
  // The decimal stays if the double agrees with it. If 10^-20 × 10^-20 was rounded to zero while
  // the double is 10^-40, a plain number becomes a `Float`, and a length is out of range. A length
  // that lost only some of its digits keeps the rounded decimal, as only a number can turn into a
  // `Float`.
  if (!equal_but_for_rounding(rounded.to_double(), value)) {
    if (std::holds_alternative<Number>(model)) return Float{value};
    if (rounded.is_zero()) return error_out_of_range();
  }
  return value_with_magnitude(model, rounded);
}

}  // namespace

// `purpose` is what the value was wanted for; it is passed to the error when the value has no
// magnitude.
Result<Decimal> magnitude_for(const CalcValue& value, std::string_view purpose) {
  if (const auto magnitude = value_magnitude(value)) return *magnitude;
  return error_unrecognized(purpose);
}

// A finite `Float` is returned directly, because the way through a decimal could lose its digits
// or fail. Infinity and NaN take the same path as other kinds of value.
Result<double> double_for(const CalcValue& value, std::string_view purpose) {
  const auto* number = std::get_if<Float>(&value);
  if (number != nullptr && std::isfinite(number->value)) return number->value;
  return TRY(magnitude_for(value, purpose)).to_double();
}

Result<Magnitudes> operands_as_numbers(const CalcValue& left, const CalcValue& right) {
  const Decimal l = TRY(magnitude_for(left, "operand"));
  const Decimal r = TRY(magnitude_for(right, "operand"));
  return Magnitudes{l, r};
}

Result<Decimal> convert_quantity(const Quantity& quantity, UnitRow to,
                                 const CalculatorConfig& config) {
  return convert_units_with_em(quantity.value, quantity.unit.row, to, config.rem_to_px_rate);
}

// Three outcomes matter to callers: a size, an empty reading when no rule takes the pair, and an
// error when a rule took it but could not convert. They fall back to bare magnitudes only for the
// empty one.
Reading<Decimal> measure_in_unit_of(const CalcValue& target, const CalcValue& value,
                                    const CalculatorConfig& config) {
  return first_answer(kMeasures, target, value, config);
}

Result<Magnitudes> operands_in_one_unit(const CalcValue& left, const CalcValue& right,
                                        const CalculatorConfig& config) {
  if (const auto r = TRY(measure_in_unit_of(left, right, config))) {
    // The left magnitude is read without a check, so a kind that `kMeasures` accepts as a target
    // must have one. Keep to that when adding a rule.
    return Magnitudes{*value_magnitude(left), *r};
  }
  return operands_as_numbers(left, right);
}

Result<Decimal> convert_to_unit_of(const CalcValue& target, const CalcValue& value,
                                   const CalculatorConfig& config) {
  // Where no rule fits, the value's own number is used as it stands: 3 beside 5 km counts as 3.
  if (const auto measured = TRY(measure_in_unit_of(target, value, config))) return *measured;
  return magnitude_for(value, "unit");
}

Result<Decimal> comparable_magnitude(const CalcValue& first, const CalcValue& second,
                                     const CalculatorConfig& config) {
  const auto a = KnownRate::from(first), b = KnownRate::from(second);
  // Whole rates have to be tried first: beside 120 km per hour, 1 km per minute is 60. The counted
  // amounts further down would drop both denominators and leave 1.
  if (a && b && same_type(a->numerator.row, b->numerator.row) &&
      same_type(a->denominator.row, b->denominator.row)) {
    return convert_rate_units(b->value, b->units(), a->units());
  }
  if (of_one_kind(first, second)) return convert_to_unit_of(first, second, config);
  // What is left may be a rate beside an amount. For 10 MB/s and 5000 kB the rate counts as 10 MB,
  // and the result is 5.
  const CalcValue first_amount = counted_amount(first), second_amount = counted_amount(second);
  if (of_one_kind(first_amount, second_amount)) {
    return convert_to_unit_of(first_amount, second_amount, config);
  }
  return magnitude_for(second, "operand");
}

Reading<Decimal> ratio_of_rate(const KnownRate& rate) {
  // Only a rate between units of one kind is a bare ratio: 8 hours per day are 8 hours measured in
  // days, a third.
  if (!is_ratio(rate.units())) return not_mine;
  return convert_between_units(rate.value, rate.numerator.row, rate.denominator.row);
}

CompoundQuantity as_compound(const Quantity& quantity) {
  return {quantity.value, single_unit_factor(quantity.unit)};
}

CompoundQuantity as_compound(const KnownRate& rate) {
  return {rate.value, compound_from_two_units(rate.numerator, rate.denominator)};
}

// Only the seconds are carried over; the months and the clock flag of the span are dropped.
Quantity as_quantity(const Timespan& span) { return {span.seconds, {"seconds"_unit}}; }

// Takes a `Result`, so that a checked calculation can be passed in directly and its error comes
// out unchanged.
CalcResult like(const CalcValue& model, const Result<Decimal>& magnitude) {
  if (!magnitude) return std::unexpected(magnitude.error());
  return value_with_magnitude(model, *magnitude);
}

CalcResult like_product(const CalcValue& model, const Decimal& a, const Decimal& b) {
  const Decimal product = TRY(checked_multiply(a, b));
  // The double is computed afresh from the operands, since the decimal product may already have
  // lost the digits it is compared with.
  if (may_be_cut_short(product)) return small_result(model, product, a.to_double() * b.to_double());
  return value_with_magnitude(model, product);
}

CalcResult like_quotient(const CalcValue& model, const Decimal& dividend, const Decimal& divisor) {
  const Decimal quotient = TRY(checked_divide(dividend, divisor));
  if (may_be_cut_short(quotient)) {
    return small_result(model, quotient, dividend.to_double() / divisor.to_double());
  }
  return value_with_magnitude(model, quotient);
}

CalcResult timespan_of(const Result<Decimal>& seconds, bool clock) {
  return like(Timespan{0, 0, clock}, seconds);
}

}  // namespace calculator
