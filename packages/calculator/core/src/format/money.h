// Percentages, amounts of something, and money with its sign.
#pragma once

#include <string>
#include <string_view>

#include "decimal/decimal.h"
#include "locale/locale_profile.h"

namespace calculator {

/// 0.125 is "12.5%".
std::string format_percent(const Decimal& fraction, const LocaleProfile& locale);
/// "1,234 shares": whole, but with two places where nothing else would be left.
std::string format_amount(const Decimal& value, std::string_view label,
                          const LocaleProfile& locale);

/// Decimal places that amounts of the currency usually have: 0 or 2.
int currency_decimal_places(std::string_view code);
/// "$", "US$", "kr"; the code itself where the currency has no sign.
std::string_view currency_sign(std::string_view code, const LocaleProfile& locale);

/// "$1,234.50", "-$5.00", "CHF -5.00"
std::string format_currency_amount(const Decimal& amount, std::string_view code,
                                   const LocaleProfile& locale);

/// An amount ready to be shown, and how many digits it gets.
struct CurrencyDisplay {
  enum class Digits : std::uint8_t {
    Usual,    // the currency's decimal places
    Places,   // `places`
    General,  // those of any number
  };
  Decimal amount;
  Digits digits = Digits::Usual;
  int places = 2;
};
/// Amounts too small for the currency's usual places keep the digits that tell them from zero.
CurrencyDisplay round_currency_amount(const Decimal& amount, std::string_view code);
std::string format_currency_display(const CurrencyDisplay& display, std::string_view code,
                                    const LocaleProfile& locale);

}  // namespace calculator
