// Functions that keep a value's kind and unit: rounding, sign and bounds.
#include <algorithm>

#include "evaluator/operators.h"
#include "evaluator/rules.h"

namespace calculator {
namespace {

Rounding decimal_rounding(RoundingMode mode) {
  switch (mode) {
    case RoundingMode::Nearest:
      // Ties move away from zero, so 2.5 becomes 3 and -2.5 becomes -3.
      return Rounding::HalfAwayFromZero;
    case RoundingMode::Up:
      return Rounding::Ceiling;
    case RoundingMode::Down:
      return Rounding::Floor;
  }
  std::unreachable();
}

/// Applies a function to a value's size. A percentage is meant as it is written: 12 for 12 %.
template <class Function>
CalcResult apply_to_magnitude(const CalcValue& value, std::string_view purpose, Function function) {
  const Decimal magnitude = TRY(magnitude_for(value, purpose));
  if (!std::holds_alternative<Percentage>(value)) return like(value, function(magnitude));
  // 12.5 % is stored as 0.125; rounding must see 12.5, which gives 13 and is stored again as 0.13.
  const Decimal percent = TRY(checked_multiply(magnitude, 100));
  return like(value, checked_divide(TRY(function(percent)), 100));
}

}  // namespace

CalcResult round_value(const CalcValue& value, const Decimal& step, RoundingMode mode) {
  if (step.is_zero()) return error_division_by_zero();
  return apply_to_magnitude(value, "round", [&](const Decimal& magnitude) -> Result<Decimal> {
    // Rounding 17 to steps of 5 gives 3.4 steps, then 3, then 15.
    const Decimal steps = TRY(checked_divide(magnitude, step));
    return checked_multiply(steps.round(0, decimal_rounding(mode)), step);
  });
}

CalcResult round_to_decimal_places(const CalcValue& value, std::uint32_t places,
                                   RoundingMode mode) {
  // The limit is applied while the count is still unsigned, so a huge one cannot turn negative in
  // the cast.
  const int kept = static_cast<int>(std::min<std::uint32_t>(places, Decimal::kMaxScale));
  return apply_to_magnitude(value, "dp", [&](const Decimal& magnitude) -> Result<Decimal> {
    return magnitude.round(kept, decimal_rounding(mode));
  });
}

CalcResult percent_of_value(const CalcValue& value) {
  // These kinds have a magnitude, which the unchecked dereference below relies on.
  if (!is_any_of<Number, FlaggedDecimal, Percentage>(value)) return error_unrecognized("percent");
  return like(Percentage{}, checked_divide(*value_magnitude(value), 100));
}

CalcResult abs_value(const CalcValue& value) {
  return value_with_magnitude(value, TRY(magnitude_for(value, "abs")).abs());
}

CalcResult negate(const CalcValue& value) {
  // A Float is negated as a double, since one like 1e300 has no decimal to go through.
  if (const auto* number = std::get_if<Float>(&value)) return Float{-number->value};
  return value_with_magnitude(value, -TRY(magnitude_for(value, "negate")));
}

CalcResult clamp_value(const CalcValue& value, const CalcValue& a, const CalcValue& b,
                       const CalculatorConfig& config) {
  const Decimal magnitude = TRY(magnitude_for(value, "clamp"));
  const Decimal first = TRY(convert_to_unit_of(value, a, config));
  const Decimal second = TRY(convert_to_unit_of(value, b, config));
  // The bounds may come in either order, but `std::clamp` requires the lower first. The references
  // that `std::minmax` returns stay valid because both bounds are named locals.
  const auto [low, high] = std::minmax(first, second);
  return value_with_magnitude(value, std::clamp(magnitude, low, high));
}

}  // namespace calculator
