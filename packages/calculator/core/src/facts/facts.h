// Things that are known by name: physical constants, elements and formulas, densities, prices.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "value/calc_value.h"

namespace calculator {

/// "speed of light"; the text is in lower case.
std::optional<CalcValue> find_physical_constant(std::string_view text);
/// The most words of a constant's name that begins with this word; 0 when none does.
std::uint32_t constant_name_max_words(std::string_view first_word);

/// Grams per mole of a formula such as "Ca(OH)2".
std::optional<Decimal> parse_chemical_formula(std::string_view formula);
/// "h2o" to "H2O".
std::optional<std::string> restore_formula_case(std::string_view formula);

/// Grams per milliliter; the name is in lower case with single spaces.
std::optional<Decimal> substance_density(std::string_view name);
/// The most words of a substance's name that begins with this word; 0 when none does.
std::uint32_t substance_name_max_words(std::string_view first_word);

/// Money of one year in money of another, by consumer prices or by a fixed annual rate.
Result<Decimal> adjust_for_inflation(const Decimal& amount, int from_year, int to_year);
Result<Decimal> deflate_by_annual_rate(const Decimal& amount, int from_year, int to_year,
                                       const Decimal& rate);
inline constexpr int kLastPriceYear = 2026;

}  // namespace calculator
