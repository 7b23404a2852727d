/*
 * Reduces amounts to base units together with a vector of exponents, their dimension, and turns
 * them back into a unit or a product of units. Two amounts can be converted into each other when
 * their dimensions are equal, so the way in leads through base_amount and the way out through
 * from_base_amount, which compares them. For products, dimension_of runs before any scaling and
 * rejects factors that can't simply be multiplied. The functions at the end work on the lists of
 * factors alone, where each exponent has to fit into eight bits and cancelled factors are dropped.
 */
#include "units/unit_factors.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "units/conversion.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

/// How much one of a type's base unit is in the base units that its dimension is made of. Only
/// concentrations, which count moles per litre instead of per cubic metre, differ from 1.
Decimal coherent_factor(const Unit& unit) {
  // One mole per litre is 1000 moles per cubic metre.
  return unit.type == UnitType::SubstanceConcentraion ? 1000 : 1;
}

std::optional<std::int8_t> to_exponent(std::int64_t exponent) {
  if (!std::in_range<std::int8_t>(exponent)) return std::nullopt;
  return static_cast<std::int8_t>(exponent);
}

// Keeps the lists free of factors to the power of zero, so that units which cancel out leave an
// empty list.
void remove_cancelled(UnitFactors& factors) {
  std::erase_if(factors, [](const UnitFactor& factor) { return factor.exponent == 0; });
}

/// The value times the size of each factor, or divided by them.
Result<Decimal> scale_by_factors(const Decimal& value, std::span<const UnitFactor> factors,
                                 bool divided) {
  // Everything to multiply by and everything to divide by are collected apart and applied in one
  // last step, so that no quotient is rounded on the way. 36 km/h become 36 × 1000 / 3600 = 10
  // m/s.
  Decimal numerator = 1;
  Decimal denominator = 1;
  for (const UnitFactor& factor : factors) {
    const Unit& unit = unit_at(factor.unit.row);
    Decimal above = TRY(checked_multiply(unit.conversion.numerator, coherent_factor(unit)));
    Decimal below = unit.conversion.denominator;
    // A negative exponent turns the fraction over and so does dividing; both together leave it as
    // it is.
    if ((factor.exponent < 0) != divided) std::swap(above, below);
    // The exponent is widened to int before its sign is dropped, so -128 gives 128 without
    // overflow.
    for (int i = std::abs(factor.exponent); i > 0; --i) {
      numerator = TRY(multiply_above_zero(numerator, above));
      denominator = TRY(multiply_above_zero(denominator, below));
    }
  }
  return scale_above_zero(value, numerator, denominator);
}

// A single unit goes through unit_value_to_base and isn't required to be linear, unlike the
// factors of a product.
Result<BaseAmount> base_amount(const Decimal& value, const Unit& unit) {
  if (!unit.dimension) return error_incompatible_units();
  const Decimal base = TRY(unit_value_to_base(unit, value));
  return BaseAmount{TRY(checked_multiply(base, coherent_factor(unit))), *unit.dimension};
}

}  // namespace

// Rates become a product with the exponents 1 and -1, and time spans and lap times count as
// seconds. A rate without a value and the kinds of value not named here are incompatible.
Result<BaseAmount> base_amount(const CalcValue& value) {
  return std::visit(
      Overloaded{
          [](const Quantity& quantity) {
            return base_amount(quantity.value, unit_at(quantity.unit.row));
          },
          [](const CompoundQuantity& quantity) {
            return base_amount(quantity.value, quantity.factors);
          },
          [](const UnitRate& rate) -> Result<BaseAmount> {
            if (!rate.value) return error_incompatible_units();
            const UnitFactor factors[] = {{rate.numerator, 1}, {rate.denominator, -1}};
            return base_amount(*rate.value, factors);
          },
          [](const Timespan& span) { return base_amount(span.seconds, unit_at("seconds"_unit)); },
          [](const Laptime& lap) { return base_amount(lap.seconds, unit_at("seconds"_unit)); },
          [](const auto&) -> Result<BaseAmount> { return error_incompatible_units(); },
      },
      value);
}

Result<Decimal> from_base_amount(const BaseAmount& amount, UnitRow row) {
  const Unit& unit = unit_at(row);
  // The unit's dimension is optional, and an empty one equals no dimension, so units without one
  // are rejected here, too.
  if (unit.dimension != amount.dimension) return error_incompatible_units();
  // Undoes the factor first: 1500 mol/m³ are 1.5 mol/L.
  return unit_value_from_base(unit, TRY(checked_divide(amount.value, coherent_factor(unit))));
}

Result<Decimal> from_base_amount(const BaseAmount& amount, std::span<const UnitFactor> factors) {
  if (amount.dimension != TRY(dimension_of(factors))) return error_incompatible_units();
  return scale_by_factors(amount.value, factors, true);
}

// Adds up the exponents of the factors' dimensions, each times the factor's own: newtons by metres
// have a length exponent of 1 + 1 = 2. No factors at all give the dimension of a plain number.
Result<Dimension> dimension_of(std::span<const UnitFactor> factors) {
  Dimension sum{};
  for (const UnitFactor& factor : factors) {
    const Unit& unit = unit_at(factor.unit.row);
    if (!unit.dimension || !unit.is_linear()) return error_incompatible_units();
    for (std::size_t i = 0; i < sum.size(); ++i) {
      // Checked after each factor, so a sum that leaves the range fails even if a later factor
      // would bring it back.
      const auto exponent = to_exponent(sum[i] + factor.exponent * (*unit.dimension)[i]);
      if (!exponent) return error_out_of_range();
      sum[i] = *exponent;
    }
  }
  return sum;
}

Result<BaseAmount> base_amount(const Decimal& value, std::span<const UnitFactor> factors) {
  // Has to come first: scale_by_factors only multiplies and divides, which is wrong for a unit
  // with an offset, and this call rejects those.
  const Dimension dimension = TRY(dimension_of(factors));
  return BaseAmount{TRY(scale_by_factors(value, factors, false)), dimension};
}

Result<Decimal> as_ratio(const Decimal& value, std::span<const UnitFactor> factors) {
  const BaseAmount amount = TRY(base_amount(value, factors));
  // All exponents are zero when the units cancel out. 8 hours per day give 8 × 3600 / 86400, a
  // third.
  if (amount.dimension != Dimension{}) return error_incompatible_units();
  return amount.value;
}

Result<Decimal> convert_by_dimension_quotient(const Decimal& value, UnitRow from, UnitRow numerator,
                                              UnitRow denominator) {
  // Multiplies by the target's denominator and divides by its numerator; what remains is the
  // number. 10 m/s in km per hour are 10 × 3600 / 1000 = 36.
  const UnitFactor ratio[] = {{{from}, 1}, {{numerator}, -1}, {{denominator}, 1}};
  return as_ratio(value, ratio);
}

UnitFactors single_unit_factor(UnitRef unit) { return {{unit, 1}}; }

UnitFactors compound_from_two_units(UnitRef numerator, UnitRef denominator) {
  if (numerator.row == denominator.row) return {};
  return {{numerator, 1}, {denominator, -1}};
}

std::optional<UnitFactors> unit_factors_pow(UnitFactors factors, int exponent) {
  for (UnitFactor& factor : factors) {
    // Multiplied in 64 bits, so that a large exponent is noticed instead of wrapping around. An
    // exponent of zero leaves an empty list.
    const auto product = to_exponent(std::int64_t{factor.exponent} * exponent);
    if (!product) return std::nullopt;
    factor.exponent = *product;
  }
  remove_cancelled(factors);
  return factors;
}

// An exponent of -1 divides by `source`. The target is a copy, so a failure halfway leaves the
// caller's factors as they were.
std::optional<UnitFactors> unit_factors_pow_merge(UnitFactors target, const UnitFactors& source,
                                                  int exponent) {
  for (const UnitFactor& factor : source) {
    // Factors are merged by row only: metres and kilometres stay two factors. With m·s⁻¹ as the
    // target and s as the source, the seconds add up to -1 + 1 = 0 and are removed below.
    const auto same = std::ranges::find_if(
        target, [&](const UnitFactor& existing) { return existing.unit.row == factor.unit.row; });
    const int before = same == target.end() ? 0 : same->exponent;
    const auto sum = to_exponent(before + std::int64_t{factor.exponent} * exponent);
    if (!sum) return std::nullopt;
    if (same == target.end()) {
      target.push_back({factor.unit, *sum});
    } else {
      same->exponent = *sum;
    }
  }
  remove_cancelled(target);
  return target;
}

}  // namespace calculator
