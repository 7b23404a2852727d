// Magnitudes with their unit: a word, a sign or a symbol.
#pragma once

#include <string>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"
#include "units/catalog.h"

namespace calculator {

/// "1 foot", "12px", "3 km"
std::string format_quantity(const Decimal& value, UnitRow unit, const LocaleProfile& locale);
/// "5 feet 6 inches"; the value is one in the first unit.
std::string format_quantity_in_two_units(const Decimal& value, UnitRow first, UnitRow second,
                                         const LocaleProfile& locale);
/// "m²", "s⁻¹"
std::string unit_power_label(UnitRow unit, int exponent);

}  // namespace calculator
