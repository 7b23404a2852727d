// Numbers as the user reads them: with the locale's separators, groups, digits and negative form.
#pragma once

#include <string>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"

namespace calculator {

/// Fraction digits to which displayed values are rounded.
inline constexpr int kMaxFractionDigits = 10;

/// How numbers are shown unless something else is asked for: "1,234.5", "1.5T", "2P", "1.2e-7".
std::string format_number(const Decimal& value, const LocaleProfile& locale);
/// Rounded to `kMaxFractionDigits` places, whatever its size: "1,234.5".
std::string format_plain_decimal(const Decimal& value, const LocaleProfile& locale);
/// "1.5e-7"
std::string format_scientific(const Decimal& value, const LocaleProfile& locale);
/// Without the sign, and with exactly so many places; the value has no more.
std::string format_fixed_decimals(const Decimal& value, int places, const LocaleProfile& locale);
/// "1.5e30", "∞"
std::string format_float_exponent(double value, const LocaleProfile& locale);

/// The text with the locale's decimal separator for every ".".
std::string apply_decimal_separator(std::string text, const LocaleProfile& locale);

}  // namespace calculator
