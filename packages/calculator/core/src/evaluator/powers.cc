/*
 * Raises a value to a power, choosing the path by the kinds of base and exponent. `power_values`
 * first settles exponents that carry a unit, then bases with units, and leaves the rest to
 * `numeric_power`. Lengths, areas and volumes move to a named unit where there is one; other
 * quantities and known rates have their unit factors raised in `compound_power`. Errors pass up
 * through `TRY`.
 */
#include <cmath>
#include <string>

#include "evaluator/operators.h"
#include "evaluator/rules.h"
#include "text/ascii.h"
#include "units/convert_value.h"
#include "units/unit_factors.h"

namespace calculator {
namespace {

/// Exact where a decimal can hold the result.
CalcResult whole_power(const Decimal& base, int exponent) {
  constexpr Decimal kSmall = 0.0000000001_dec;
  const auto exact = checked_power(base, exponent);
  // Zero to a negative power stops here; otherwise `std::pow` would turn it into infinity.
  if (!exact && base.is_zero()) return error_out_of_range();

  // A decimal has few places for the digits of a small power, or of one that it is 1 over.
  const double approximate = std::pow(base.to_double(), exponent);
  // The double takes over when the decimal overflowed, as 10^29 does, or lost too many digits to
  // rounding.
  if (!exact || !equal_but_for_rounding(exact->to_double(), approximate)) {
    return value_from_f64(approximate);
  }
  const Decimal power = exact->normalized();
  // 0.1^11 is 1e-11 with a single digit, so it becomes a Float. Zero is exempt, which keeps 0^5 a
  // Number.
  if (!power.is_zero() && power.abs() < kSmall && power.digit_count() <= 9) {
    return Float{approximate};
  }
  return Number{power};
}

/// The sign of a negative number's power: an exponent is taken as p/q with a small odd q where it
/// is one, so that (−8)^(1/3) is −2 and (−8)^(2/3) is 4.
Result<bool> negative_power_is_negative(const Decimal& exponent) {
  if (exponent.is_integer()) return exponent.is_odd_integer();
  constexpr std::int64_t kLargestExponent = 1'000'000'000'000'000;
  constexpr Decimal kCloseness = 0.000000001_dec;
  if (exponent.abs() > kLargestExponent) return error_out_of_range();
  // The exponent 0.333… times 3 is within the tolerance of 1, which is odd, so the power is
  // negative; 0.666… gives 2, which is even. For 0.5 no odd q comes near a whole number and the
  // search ends in an error.
  for (int q = 3; q <= 99; q += 2) {
    const Decimal multiple = TRY(checked_multiply(exponent, q));
    const Decimal p = multiple.round(0);
    if (TRY(checked_subtract(multiple, p)).abs() <= kCloseness) return p.is_odd_integer();
  }
  return error_out_of_range();
}

CalcResult numeric_power(const Decimal& base, const Decimal& exponent) {
  constexpr int kExponentBound = 1000;
  // The bound also keeps the cast to `int` exact.
  if (exponent.is_integer() && exponent.abs() < kExponentBound) {
    return whole_power(base, static_cast<int>(exponent.to_int128()));
  }
  // `std::pow` gives NaN for a negative base with a fractional exponent, so the size is computed
  // from the absolute value and the sign is decided separately.
  const double power = std::pow(base.abs().to_double(), exponent.to_double());
  const bool negative = base.is_negative() && TRY(negative_power_is_negative(exponent));
  return value_from_f64(negative ? -power : power);
}

/// The unit with another prefix word: "squareMeters" for "meters", and back.
std::optional<UnitRow> with_prefix(std::string_view prefix, std::string_view identifier) {
  std::string name = std::string(prefix) + std::string(identifier);
  name[prefix.size()] = ascii_upper(name[prefix.size()]);
  return unit_index_by_identifier(name);
}

std::optional<UnitRow> without_prefix(std::string_view prefix, std::string_view identifier) {
  if (!identifier.starts_with(prefix)) return std::nullopt;
  std::string name(identifier.substr(prefix.size()));
  if (!name.empty()) name[0] = ascii_lower(name[0]);
  return unit_index_by_identifier(name);
}

// An exponent such as 1/3 arrives rounded, so exact equality would miss it. A difference that
// overflows counts as not near.
bool is_nearly(const Decimal& a, const Decimal& b) {
  const auto difference = checked_subtract(a, b);
  return difference && difference->abs() < 0.000001_dec;
}

/// The unit of a squared or cubed length, of an area's square root and of a volume's cube root.
std::optional<UnitRow> unit_of_power(const Unit& unit, const Decimal& exponent) {
  const Decimal third = *checked_divide(1, 3);
  if (unit.type == UnitType::Length && exponent == 2) return with_prefix("square", unit.identifier);
  if (unit.type == UnitType::Length && exponent == 3) return with_prefix("cubic", unit.identifier);
  if (unit.type == UnitType::Area && is_nearly(exponent, 0.5_dec)) {
    return without_prefix("square", unit.identifier);
  }
  if (unit.type == UnitType::Volume && is_nearly(exponent, third)) {
    return without_prefix("cubic", unit.identifier);
  }
  return std::nullopt;
}

CalcResult quantity_power(const Decimal& base, const Decimal& exponent, UnitRow unit) {
  const CalcValue power = TRY(numeric_power(base, exponent));
  const auto* small_or_large = std::get_if<Float>(&power);
  if (small_or_large == nullptr) return Quantity{std::get<Number>(power).value, {unit}};
  const Decimal value = TRY(decimal_from_f64(small_or_large->value));
  // A Quantity stores a decimal, so a result too small for one is an error instead of a quantity
  // of zero.
  if (value.is_zero()) return error_out_of_range();
  return Quantity{value, {unit}};
}

CalcResult compound_power(const CompoundQuantity& base, const Decimal& exponent) {
  const int128 n = exponent.to_int128();
  // The exponent must be whole here; `power_values` turns fractional ones away before calling.
  if (n < -128 || n > 127) return error_out_of_range();
  const auto value = checked_power(base.value, static_cast<int>(n));
  auto factors = unit_factors_pow(base.factors, static_cast<int>(n));
  // A zero from a nonzero base means that the digits ran out.
  if (!value || !factors || (value->is_zero() && !base.value.is_zero())) {
    return error_out_of_range();
  }
  return simplify_unit_factors(*value, *std::move(factors));
}

}  // namespace

CalcResult power_values(const CalcValue& base, const CalcValue& exponent) {
  // 2 ^ 3 km is 8 km.
  if (std::holds_alternative<Number>(base) && is_any_of<Quantity, TextUnitQuantity>(exponent)) {
    const auto [a, b] = TRY(operands_as_numbers(base, exponent));
    const auto power = value_magnitude(TRY(numeric_power(a, b)));
    if (!power) return error_out_of_range();
    return value_with_magnitude(exponent, *power);
  }
  // A plain number with a quantity as exponent has already returned above, so 2 km ^ 3 km is
  // refused here.
  if (is_any_of<Quantity, CompoundQuantity, TextUnitQuantity, UnitRate, TextUnitRate,
                CurrencyPairRate, Timespan, Laptime, Frametime, Pace>(exponent)) {
    return error_incompatible_units();
  }
  if (const auto n = value_magnitude(exponent)) {
    const auto* quantity = std::get_if<Quantity>(&base);
    const auto* compound = std::get_if<CompoundQuantity>(&base);
    const auto rate = KnownRate::from(base);
    if (quantity != nullptr) {
      // This has to come before the check for whole exponents, or the square root of 9 square
      // meters would be refused.
      if (const auto unit = unit_of_power(unit_at(quantity->unit.row), *n)) {
        return quantity_power(quantity->value, *n, *unit);
      }
    }
    if (!n->is_integer() &&
        is_any_of<Quantity, CompoundQuantity, UnitRate, TextUnitQuantity>(base)) {
      return error_incompatible_units();
    }
    if (quantity != nullptr) return compound_power(as_compound(*quantity), *n);
    if (compound != nullptr) return compound_power(*compound, *n);
    if (rate) return compound_power(as_compound(*rate), *n);
  }
  const auto [a, b] = TRY(operands_as_numbers(base, exponent));
  return numeric_power(a, b);
}

}  // namespace calculator
