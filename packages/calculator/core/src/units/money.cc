/*
 * Converts amounts between currencies through the US dollar, and finds the currency or minor unit
 * that a text names. Rates are units per dollar and come from the caller; completing them first
 * supplies the dollar and satoshi entries that a conversion looks up. Names pass through
 * currency_alias_lookup, and a code found that way counts only if the catalogue or the rates know
 * it.
 */
#include "units/money.h"

#include <algorithm>

#include "text/ascii.h"
#include "text/fold.h"
#include "text/name_lengths.h"
#include "text/string_map.h"
#include "text/unicode.h"
#include "units/catalog.h"

namespace calculator {
namespace {

constexpr CurrencyAlias kAliases[] = {
#include "tables/currency_names.inc"
};

// In bytes, worked out at compile time.
constexpr std::size_t kLongestAlias = [] {
  std::size_t longest = 0;
  for (const CurrencyAlias& alias : kAliases) longest = std::max(longest, alias.name.size());
  return longest;
}();

// Each word must equal what the alias table gives for its variants, since currency_minor_unit_word
// compares the two: "pennies" leads to "pence".
constexpr MinorCurrencyUnit kMinorUnits[] = {
    {"currencyDollarCents", "cents", ""},
    {"currencyEuroCents", "euro cents", "EUR"},
    {"currencyBritishPence", "pence", "GBP"},
};

// Rates are keyed by exact bytes, so any casing of the word is turned into this one.
constexpr std::string_view kSatoshi = "Satoshi";
constexpr Decimal kSatoshisPerBitcoin = 100'000'000;

// Expects the name in the table's lower-case form. The index is built on the first call and shared
// by later ones.
std::optional<std::string_view> find_alias(std::string_view name) {
  static const RowIndex kByName(kAliases, &CurrencyAlias::name);
  const CurrencyAlias* alias = kByName.find(name);
  return alias != nullptr ? std::optional(alias->code) : std::nullopt;
}

}  // namespace

// Entries from the host win, even a dollar rate other than 1, because try_emplace never
// overwrites.
CurrencyRates complete_currency_rates(CurrencyRates rates) {
  rates.try_emplace("USD", 1);
  if (const auto bitcoin = rates.find("BTC"); bitcoin != rates.end()) {
    // With 0.00001 bitcoin to the dollar this gives 1000 satoshis. If the product fails, the
    // satoshi is left out and the other rates still stand.
    const Result<Decimal> satoshi = checked_multiply(bitcoin->second, kSatoshisPerBitcoin);
    if (satoshi) rates.try_emplace(std::string(kSatoshi), *satoshi);
  }
  return rates;
}

CurrencyRates with_placeholder_rates(CurrencyRates rates) {
  for (const std::string_view code : fiat_currencies()) rates.try_emplace(std::string(code), 1);
  for (const std::string_view code : crypto_currencies()) rates.try_emplace(std::string(code), 1);
  return rates;
}

Result<Decimal> convert_currency(const Decimal& amount, std::string_view from, std::string_view to,
                                 const CurrencyRates& rates) {
  // Needs no rate, so even a currency without one converts to itself.
  if (from == to) return amount;
  const auto from_rate = rates.find(from);
  if (from_rate == rates.end()) return error_unknown_currency(from);
  const auto to_rate = rates.find(to);
  if (to_rate == rates.end()) return error_unknown_currency(to);
  // At 0.5 euros to the dollar, 10 euros become 20 dollars here. A source rate of zero ends in a
  // division error, while a target rate of zero gives 0.
  const Decimal dollars = TRY(checked_divide(amount, from_rate->second));
  return checked_multiply(dollars, to_rate->second);
}

std::optional<std::string> currency_code_from_text(std::string_view text,
                                                   const CurrencyRates& rates) {
  const auto if_known = [&](std::string_view code) -> std::optional<std::string> {
    if (!is_known_currency_code(code) && !rates.contains(code)) return std::nullopt;
    return std::string(code);
  };
  // The table may give a word such as "cents" instead of a code. What if_known rejects falls
  // through to the tests below.
  if (const auto alias = currency_alias_lookup(text)) {
    if (auto code = if_known(*alias)) return code;
  }
  if (equal_ignoring_case(text, kSatoshi)) return if_known(kSatoshi);
  const bool may_be_code = (text.size() == 3 || text.size() == 4) &&
                           std::ranges::all_of(text, [](char c) { return is_ascii_letter(c); });
  return may_be_code ? if_known(to_ascii_upper(text)) : std::nullopt;
}

std::optional<MinorCurrencyUnit> currency_minor_unit_word(std::string_view text) {
  // A text without an alias is compared as it stands.
  const std::string_view word = currency_alias_lookup(text).value_or(text);
  const auto* unit = std::ranges::find_if(kMinorUnits, [word](const MinorCurrencyUnit& row) {
    return equal_ignoring_case(row.word, word);
  });
  return unit != std::end(kMinorUnits) ? std::optional(*unit) : std::nullopt;
}

std::span<const CurrencyAlias> currency_aliases() { return kAliases; }

std::uint32_t max_currency_name_words(std::string_view first_word) {
  static const NameLengths lengths = [] {
    NameLengths names(kAliases, &CurrencyAlias::name);
    for (const MinorCurrencyUnit& unit : kMinorUnits) names.add(unit.word);
    return names;
  }();
  // The caller passes lower case, so ASCII needs no folding. Other words may begin names kept with
  // accents or without, hence the larger count of the two.
  if (is_ascii(first_word)) return lengths.most_words(first_word);
  return std::max(lengths.most_words(to_lower(first_word)),
                  lengths.most_words(fold_place_name(first_word)));
}

std::optional<std::string_view> currency_alias_lookup(std::string_view text) {
  if (is_ascii(text)) {
    // ASCII keeps its byte count in lower case, so the length can rule a text out early; folding
    // may change the length of other texts.
    if (text.size() > kLongestAlias) return std::nullopt;
    return find_alias(has_ascii_capital(text) ? to_ascii_lower(text) : text);
  }
  // The accented spelling is tried before the folded one.
  if (const auto code = find_alias(to_lower(text))) return code;
  return find_alias(fold_place_name(text));
}

}  // namespace calculator
