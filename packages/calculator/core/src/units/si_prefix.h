// The SI prefixes and the units that take them.
#pragma once

#include <array>
#include <string_view>

#include "decimal/decimal.h"

namespace calculator {

// One prefix with its two written forms. The name goes in front of a spelling from
// kPrefixableUnits, as in "kilo" and "metre".
struct SiPrefix {
  std::string_view name;
  // Case matters: "m" is milli and "M" is mega, and y, z and p have such pairs, too. "d" is also
  // the start of "da", so a symbol has to be compared as a whole.
  std::string_view symbol;
  // How many of the plain unit one prefixed unit is: 1000 for kilo, 0.001 for milli.
  Decimal factor;
  bool readable = true;  // fit to be chosen for a result
};

// Sorted from the smallest factor to the largest. The size has to be kept in step with the rows:
// too many don't compile, and too few leave entries with empty names at the end. The two largest
// factors are decimal literals because they don't fit into a 64-bit integer.
inline constexpr std::array<SiPrefix, 20> kSiPrefixes = {{
    {"yocto", "y", 0.000000000000000000000001_dec},
    {"zepto", "z", 0.000000000000000000001_dec},
    {"atto", "a", 0.000000000000000001_dec},
    {"femto", "f", 0.000000000000001_dec},
    {"pico", "p", 0.000000000001_dec},
    {"nano", "n", 0.000000001_dec},
    {"micro", "μ", 0.000001_dec},  // the Greek letter, U+03BC
    {"milli", "m", 0.001_dec},
    {"centi", "c", 0.01_dec, false},
    {"deci", "d", 0.1_dec, false},
    {"deca", "da", 10, false},
    {"hecto", "h", 100, false},
    {"kilo", "k", 1'000},
    {"mega", "M", 1'000'000},
    {"giga", "G", 1'000'000'000},
    {"tera", "T", 1'000'000'000'000},
    {"peta", "P", 1'000'000'000'000'000},
    {"exa", "E", 1'000'000'000'000'000'000},
    {"zetta", "Z", 1'000'000'000'000'000'000'000_dec},
    {"yotta", "Y", 1'000'000'000'000'000'000'000'000_dec},
}};

// Slots that a unit doesn't need stay empty, as three of the four do for "lux". Code that walks
// the spellings has to skip them, or a bare prefix name would match.
struct PrefixableUnit {
  // The unit without a prefix, written as in the `_unit` literals.
  std::string_view identifier;
  /// What may follow a prefix name: "kilo" and "metre".
  std::array<std::string_view, 4> spellings;
};

// Mass is listed by the gram and not by the kilogram, as the latter already has a prefix.
inline constexpr std::array<PrefixableUnit, 26> kPrefixableUnits = {{
    {"meters", {"meter", "meters", "metre", "metres"}},
    {"grams", {"gram", "grams"}},
    {"seconds", {"second", "seconds"}},
    {"liters", {"liter", "liters", "litre", "litres"}},
    {"amperes", {"ampere", "amperes", "amp", "amps"}},
    {"volts", {"volt", "volts"}},
    {"ohms", {"ohm", "ohms"}},
    {"farads", {"farad", "farads"}},
    {"siemens", {"siemens"}},
    {"henrys", {"henry", "henrys", "henries"}},
    {"webers", {"weber", "webers"}},
    {"teslas", {"tesla", "teslas"}},
    {"hertz", {"hertz"}},
    {"joules", {"joule", "joules"}},
    {"watts", {"watt", "watts"}},
    {"pascals", {"pascal", "pascals"}},
    {"newtons", {"newton", "newtons"}},
    {"coulombs", {"coulomb", "coulombs"}},
    {"moles", {"mole", "moles"}},
    {"candelas", {"candela", "candelas"}},
    {"lumens", {"lumen", "lumens"}},
    {"lux", {"lux"}},
    {"becquerels", {"becquerel", "becquerels"}},
    {"grays", {"gray", "grays"}},
    {"sieverts", {"sievert", "sieverts"}},
    {"katals", {"katal", "katals"}},
}};

}  // namespace calculator
