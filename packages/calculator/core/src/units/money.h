// Money: exchange rates, and the names under which currencies are known.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "decimal/decimal.h"

namespace calculator {

/// Units of each currency that one US dollar buys, by currency code.
using CurrencyRates = std::map<std::string, Decimal, std::less<>>;

/// The host's rates completed by what follows from them: the dollar itself, and satoshis of
/// bitcoin.
CurrencyRates complete_currency_rates(CurrencyRates rates);
/// The rates with a placeholder of 1 for every supported currency that has none.
CurrencyRates with_placeholder_rates(CurrencyRates rates);

Result<Decimal> convert_currency(const Decimal& amount, std::string_view from, std::string_view to,
                                 const CurrencyRates& rates);

/// The code that a word or phrase names ("dollars", "usd"), if the rates or the catalogue know it.
std::optional<std::string> currency_code_from_text(std::string_view text,
                                                   const CurrencyRates& rates);

/// "cents", "euro cents", "pence".
struct MinorCurrencyUnit {
  std::string_view identifier;  // "currencyEuroCents"
  std::string_view word;
  std::string_view code;  // "EUR"; empty for mere "cents"

  friend bool operator==(const MinorCurrencyUnit&, const MinorCurrencyUnit&) = default;
};
std::optional<MinorCurrencyUnit> currency_minor_unit_word(std::string_view text);

/// The names by which currencies are known ("australian dollars"), in lower case and in byte order.
struct CurrencyAlias {
  std::string_view name;
  std::string_view code;
};
std::span<const CurrencyAlias> currency_aliases();
/// What the table says for a name, whatever its case and accents: a code, or "cents", "euro cents",
/// "pence", "Satoshi", "millisatoshi".
std::optional<std::string_view> currency_alias_lookup(std::string_view text);
/// The most words of a currency's name, or of "cents" and its like, that begins with this word,
/// which is in lower case; 0 when none does. Codes may be missing.
std::uint32_t max_currency_name_words(std::string_view first_word);

}  // namespace calculator
