// Signs and abbreviations of currencies: "$", "kr", "zł".
#pragma once

#include <string_view>
#include <vector>

#include "locale/locale_profile.h"

namespace calculator {

/// Each one once; the texts live as long as the program.
std::vector<std::string_view> currency_symbols();
/// The code of the currency that a sign means. The locale's own reading counts only while its
/// currency is the one in use. Empty when the sign has no meaning there.
std::string_view currency_of_symbol(std::string_view symbol, const LocaleProfile& locale);

/// Whether this is a name or sign that the currency shares with others: "rupees" and "Rs" of INR.
bool is_shared_name(std::string_view name, std::string_view currency);

}  // namespace calculator
