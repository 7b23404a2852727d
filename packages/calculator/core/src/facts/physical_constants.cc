/*
 * Turns the name of a physical constant into a value with its units. A lookup scans the fixed
 * table for an exact name, then builds the simplest kind of value the row's units allow: a plain
 * number, a quantity in one unit, or a compound quantity. A separate index, built once from the
 * same names, tells how many words a name beginning with a given word may have.
 */
#include <algorithm>
#include <array>

#include "facts/facts.h"
#include "text/name_lengths.h"
#include "units/catalog.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

struct Factor {
  UnitRow unit = 0;
  std::int8_t exponent = 0;  // 0: no further factor
};

// A row may have fewer than three names or factors. The rest stay as empty names and as factors
// with exponent 0, and readers of the table must skip them.
struct PhysicalConstant {
  std::array<std::string_view, 3> names;
  Decimal value;
  std::array<Factor, 3> factors;
};

// The value is counted in the units written beside it, so the two change together: both Planck
// constants are in electronvolt seconds, not joule seconds.
constexpr PhysicalConstant kConstants[] = {
    {{"speed of light", "lightspeed"}, 299792458, {{{"meters"_unit, 1}, {"seconds"_unit, -1}}}},
    {{"standard gravity", "standard acceleration of gravity", "g0"},
     9.80665_dec,
     {{{"meters"_unit, 1}, {"seconds"_unit, -2}}}},
    {{"planck constant", "planck's constant"},
     0.000000000000004135667696_dec,
     {{{"electronvolts"_unit, 1}, {"seconds"_unit, 1}}}},
    {{"reduced planck constant", "reduced planck's constant", "hbar"},
     0.0000000000000006582119569_dec,
     {{{"electronvolts"_unit, 1}, {"seconds"_unit, 1}}}},
    {{"gravitational constant", "newtonian constant", "big g"},
     0.0000000000667430_dec,
     {{{"cubicMeters"_unit, 1}, {"kilograms"_unit, -1}, {"seconds"_unit, -2}}}},
    {{"elementary charge", "electron charge"},
     0.0000000000000000001602176634_dec,
     {{{"coulombs"_unit, 1}}}},
    {{"avogadro constant", "avogadro's constant", "avogadro"},
     602'214'076'000'000'000'000'000_dec,
     {{{"moles"_unit, -1}}}},
    {{"boltzmann constant", "boltzmann's constant"},
     0.00008617333262_dec,
     {{{"electronvolts"_unit, 1}, {"kelvin"_unit, -1}}}},
    {{"molar gas constant", "gas constant", "ideal gas constant"},
     8.31446261815324_dec,
     {{{"joules"_unit, 1}, {"moles"_unit, -1}, {"kelvin"_unit, -1}}}},
    {{"vacuum permittivity", "electric constant"},
     0.0000000000088541878188_dec,
     {{{"farads"_unit, 1}, {"meters"_unit, -1}}}},
    {{"vacuum permeability", "magnetic constant"},
     0.00000125663706127_dec,
     {{{"newtons"_unit, 1}, {"amperes"_unit, -2}}}},
    {{"faraday constant"}, 96485.3321233100184_dec, {{{"coulombs"_unit, 1}, {"moles"_unit, -1}}}},
    {{"electron mass"}, 0.0005485799090441_dec, {{{"daltons"_unit, 1}}}},
    {{"proton mass"}, 1.0072764665789_dec, {{{"daltons"_unit, 1}}}},
    {{"bohr radius"}, 0.0000000000529177210544_dec, {{{"meters"_unit, 1}}}},
    {{"fine structure constant"}, 0.0072973525643_dec, {}},
    {{"stefan boltzmann constant"},
     0.00000005670374419_dec,
     {{{"watts"_unit, 1}, {"meters"_unit, -2}, {"kelvin"_unit, -4}}}},
    {{"absolute zero"}, 0, {{{"kelvin"_unit, 1}}}},
};

// Walks the names by hand because a row holds an array of them, not one name.
NameLengths measure_names() {
  NameLengths lengths;
  for (const PhysicalConstant& constant : kConstants) {
    for (const std::string_view name : constant.names) lengths.add(name);
  }
  return lengths;
}

CalcValue value_of(const PhysicalConstant& constant) {
  UnitFactors factors;
  for (const auto& [unit, exponent] : constant.factors) {
    if (exponent != 0) factors.push_back({{unit}, exponent});
  }
  if (factors.empty()) return Number{constant.value};
  // One unit to the first power is a simple quantity, as for the Bohr radius in meters. Avogadro's
  // constant also has one unit, but with exponent -1, so it stays compound.
  if (factors.size() == 1 && factors[0].exponent == 1) {
    return Quantity{constant.value, factors[0].unit};
  }
  return CompoundQuantity{constant.value, std::move(factors)};
}

}  // namespace

std::uint32_t constant_name_max_words(std::string_view first_word) {
  static const NameLengths lengths = measure_names();
  return lengths.most_words(first_word);
}

std::optional<CalcValue> find_physical_constant(std::string_view text) {
  if (text.empty()) return std::nullopt;  // as the unused places of the names are
  for (const PhysicalConstant& constant : kConstants) {
    // Compares whole names, so the text must already be in lower case with the table's spacing.
    if (std::ranges::find(constant.names, text) != constant.names.end()) return value_of(constant);
  }
  return std::nullopt;
}

}  // namespace calculator
