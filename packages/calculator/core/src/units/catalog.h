// The unit catalogue: one table of every unit, made from data/units.json when the calculator is
// built.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "decimal/decimal.h"
#include "units/unit_type.h"
#include "value/unit_ref.h"

namespace calculator {

/// How a magnitude v in a unit becomes the magnitude in its base unit.
struct UnitConversion {
  enum class Kind : std::uint8_t {
    Linear,   // v × numerator / denominator
    Affine,   // (v + offset) × numerator / denominator
    Decibel,  // 10^(v / 10) × numerator
  };
  Kind kind = Kind::Linear;
  Decimal numerator;
  Decimal denominator = 1;
  Decimal offset;
};

struct Unit {
  std::string_view identifier;
  std::string_view symbol;
  std::string_view base_identifier;
  Decimal base_value;  // base units in one of this unit
  UnitConversion conversion;
  std::optional<Dimension> dimension;
  UnitType type = UnitType::Other;

  bool is_linear() const { return conversion.kind == UnitConversion::Kind::Linear; }
};

enum class MeasurementSystem : std::uint8_t { Metric, UsSystem, UkSystem };

/// Every unit, addressed by row. The order of the rows is behaviour: of two with one symbol the
/// first is found.
std::span<const Unit> units();
inline const Unit& unit_at(UnitRow row) { return units()[row]; }

/// The row that a word or phrase means: symbols, names, plurals, national spellings and prefixed
/// names, in the order of precedence that find_unit.cc describes.
std::optional<UnitRow> find_unit(std::string_view text, MeasurementSystem system);
std::optional<UnitRow> unit_index_by_identifier(std::string_view identifier);
/// The unit whose symbol is "a/b" of the two units' symbols, such as "km/h".
std::optional<UnitRow> find_unit_by_symbol_quotient(UnitRow numerator, UnitRow denominator);
/// Symbols only: "km", not "kilometer".
std::optional<UnitRow> find_unit_by_symbol(std::string_view symbol);
/// The most words that a unit's name has.
int max_unit_name_words();
/// As above for names that begin with this word, which is in lower case; 1 when none does.
std::uint32_t max_unit_name_words(std::string_view first_word);

/// The units that differ from this one by a readable SI prefix only, in row order; empty when the
/// unit takes no prefix.
std::span<const UnitRow> readable_prefix_forms(UnitRow row);

std::span<const std::string_view> fiat_currencies();
std::span<const std::string_view> crypto_currencies();
bool is_known_currency_code(std::string_view code);
bool is_crypto_currency(std::string_view code);

}  // namespace calculator
