/*
 * Holds the unit table, built at compile time from included rows, and answers lookups on it and on
 * the currency lists. Two indexes are derived from these tables on first use and then kept: a map
 * from currency code to its kind, and the rows grouped by the unit that their prefixes attach to.
 * A row is a position in the table, so the groups and their callers depend on its order.
 */
#include "units/catalog.h"

#include <algorithm>
#include <array>
#include <vector>

#include "text/string_map.h"
#include "units/si_prefix.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

constexpr UnitConversion linear(Decimal numerator, Decimal denominator) {
  return {UnitConversion::Kind::Linear, numerator, denominator, 0};
}
constexpr UnitConversion affine(Decimal offset, Decimal numerator, Decimal denominator) {
  return {UnitConversion::Kind::Affine, numerator, denominator, offset};
}
// The reference travels in the numerator, where the Decibel formula looks for it.
constexpr UnitConversion decibel(Decimal reference) {
  return {UnitConversion::Kind::Decibel, reference, 1, 0};
}
constexpr Unit unit(std::string_view identifier, std::string_view symbol,
                    std::string_view base_identifier, Decimal base_value, UnitType type,
                    UnitConversion conversion) {
  return {identifier, symbol, base_identifier, base_value, conversion, unit_type_dimension(type),
          type};
}

constexpr std::array kUnits = {
#include "units/units.inc"
};
// Compares only the counts; two tables of equal length in a different order would still compile.
static_assert(kUnits.size() == kUnitIdentifiers.size());

constexpr std::string_view kFiatCurrencies[] = {
#include "units/fiat_currencies.inc"
};
constexpr std::string_view kCryptoCurrencies[] = {
#include "units/crypto_currencies.inc"
};

enum class CurrencyKind : std::uint8_t { Fiat, Crypto };

const TextMap<CurrencyKind>& currencies() {
  static const TextMap<CurrencyKind> kByCode = [] {
    TextMap<CurrencyKind> kinds;
    for (const std::string_view code : kFiatCurrencies) kinds.emplace(code, CurrencyKind::Fiat);
    for (const std::string_view code : kCryptoCurrencies) kinds.emplace(code, CurrencyKind::Crypto);
    return kinds;
  }();
  return kByCode;
}

constexpr std::size_t kNoFamily = kPrefixableUnits.size();

struct PrefixForm {
  std::size_t family = kNoFamily;  // place in `kPrefixableUnits`
  bool readable = false;
};

// Splits an identifier by matching its end: "centimeters" ends with "meters" and leaves "centi".
// An empty remainder is the plain unit and counts as readable. "hectokilometers" leaves
// "hectokilo", which is no prefix, so the search goes on and ends without a family.
PrefixForm prefix_form_of(std::string_view identifier) {
  for (std::size_t family = 0; family < kPrefixableUnits.size(); ++family) {
    const std::string_view unit = kPrefixableUnits[family].identifier;
    if (!identifier.ends_with(unit)) continue;
    const std::string_view name = identifier.substr(0, identifier.size() - unit.size());
    if (name.empty()) return {family, true};
    const auto* prefix = std::ranges::find(kSiPrefixes, name, &SiPrefix::name);
    if (prefix != kSiPrefixes.end()) return {family, prefix->readable};
  }
  return {};
}

struct PrefixForms {
  std::array<std::size_t, kUnits.size()> family_of;
  std::array<std::vector<UnitRow>, kNoFamily + 1> readable;  // by family; the last stays empty

  PrefixForms() {
    for (UnitRow row = 0; row < kUnits.size(); ++row) {
      const PrefixForm form = prefix_form_of(kUnits[row].identifier);
      family_of[row] = form.family;
      // Rows arrive in ascending order, so each list is sorted. The default form isn't readable,
      // which is why a unit without a family is left out.
      if (form.readable) readable[form.family].push_back(row);
    }
  }
};

}  // namespace

std::span<const Unit> units() { return kUnits; }

std::span<const UnitRow> readable_prefix_forms(UnitRow row) {
  // Allocated once and never freed, so the spans handed out stay valid even while statics are
  // destroyed at exit.
  static const auto& forms = *new PrefixForms;
  return forms.readable[forms.family_of[row]];
}

std::span<const std::string_view> fiat_currencies() { return kFiatCurrencies; }
std::span<const std::string_view> crypto_currencies() { return kCryptoCurrencies; }
bool is_crypto_currency(std::string_view code) {
  const auto currency = currencies().find(code);
  return currency != currencies().end() && currency->second == CurrencyKind::Crypto;
}
bool is_known_currency_code(std::string_view code) { return currencies().contains(code); }

}  // namespace calculator
