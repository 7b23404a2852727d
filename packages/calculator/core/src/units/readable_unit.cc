// The unit in which an amount reads best: 1.5 km rather than 1500 m.

#include <cmath>

#include "units/conversion.h"
#include "units/convert_value.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// Numbers from 1 to 999 read best, those near the middle first; then the closest ones below 1, and
/// last the smallest ones from 1000 on. Less is better.
double reading_effort(double magnitude) {
  // The score is the decimal logarithm's distance from 1.5, so numbers around 32 win. 1500 m
  // scores 97 + 3.18 = 100.18 while 1.5 km scores |0.18 - 1.5| = 1.32, which makes the kilometres
  // read better. The magnitude has to be above zero, since zero has no finite logarithm;
  // choose_prefix passes absolute values and returns early for a zero.
  const double digits = std::log10(magnitude);
  if (magnitude < 1) return 100 - digits;
  if (magnitude < 1000) return std::abs(digits - 1.5);
  return 97 + digits;
}

// A value that has a magnitude but is no quantity blames the word that was asked for; one without
// a magnitude blames the unit.
Failure error_no_quantity(const CalcValue& value, std::string_view word) {
  return error_unrecognized(value_magnitude(value) ? word : "unit");
}

CalcResult choose_prefix(const Quantity& quantity) {
  const auto forms = readable_prefix_forms(quantity.unit.row);
  if (forms.empty()) return error_incompatible_units();
  // A zero is zero under every prefix and can't be scored by its logarithm, so it keeps its own
  // unit.
  if (quantity.value.is_zero()) return Quantity{0, {quantity.unit.row}};
  std::optional<Quantity> best;
  double least_effort = 0;
  for (const UnitRow form : forms) {
    const auto value = convert_between_units(quantity.value, quantity.unit.row, form);
    // A form that the amount can't be converted to is passed over, and the others still compete.
    if (!value) continue;
    const double effort = reading_effort(value->abs().to_double());
    // On a tie the earlier form stays, so the order of the forms matters.
    if (best && effort >= least_effort) continue;
    best = Quantity{*value, {form}};
    least_effort = effort;
  }
  if (!best) return error_incompatible_units();
  return *best;
}

}  // namespace

CalcResult convert_to_optimal_prefix(const CalcValue& value) {
  if (const auto* quantity = std::get_if<Quantity>(&value)) return choose_prefix(*quantity);
  const auto* product = std::get_if<CompoundQuantity>(&value);
  if (product == nullptr) return error_no_quantity(value, "prefix");
  const CalcValue simplified = TRY(simplify_unit_factors(product->value, product->factors));
  // What still is a product of units has no single unit to prefix. This check also ends the
  // recursion: the call below never gets a product again.
  if (std::holds_alternative<CompoundQuantity>(simplified)) return error_incompatible_units();
  return convert_to_optimal_prefix(simplified);
}

CalcResult convert_to_optimal_unit(const CalcValue& value) {
  if (std::holds_alternative<Timespan>(value)) return value;
  if (const auto* product = std::get_if<CompoundQuantity>(&value)) {
    const CalcValue simplified = TRY(simplify_unit_factors(product->value, product->factors));
    if (std::holds_alternative<CompoundQuantity>(simplified)) return simplified;
    // Where no better unit is found, for example when the units cancelled out to something that is
    // no quantity, the simplified value stands instead of an error.
    return convert_to_optimal_unit(simplified).value_or(simplified);
  }
  const auto* quantity = std::get_if<Quantity>(&value);
  if (quantity == nullptr) return error_no_quantity(value, "optimal");
  const UnitRow unit = quantity->unit.row;
  if (unit_at(unit).type != UnitType::Duration) {
    // Units without readable forms come back unchanged here, whereas convert_to_optimal_prefix
    // reports them as an error.
    return convert_to_optimal_prefix(value).value_or(value);
  }
  // Amounts in these units stay as they were entered; other durations go on to be expressed
  // through seconds.
  if (unit == "years"_unit || unit == "months"_unit || unit == "weekdays"_unit ||
      unit == "workhours"_unit) {
    return value;
  }
  return duration_to_seconds_value(value);
}

}  // namespace calculator
