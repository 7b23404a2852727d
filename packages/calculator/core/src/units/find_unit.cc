// What a text means as a unit. Symbols, aliases and spellings have maps of their own, which are
// asked one after the other: "Mb" are megabits but "mb" megabytes, "pt" is a point, "G" a gram.

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "text/ascii.h"
#include "text/string_map.h"
#include "text/words.h"
#include "units/catalog.h"
#include "units/si_prefix.h"

namespace calculator {
namespace {

struct Alias {
  std::string_view text;
  std::string_view lower_case;
  UnitRow row;
};
constexpr Alias kAliases[] = {
#include "units/unit_aliases.inc"
};

struct Spelling {
  std::string_view text;
  std::array<UnitRow, 3> rows;  // by measurement system
};
constexpr Spelling kSpellings[] = {
#include "units/unit_spellings.inc"
};

/// Units whose symbols have a capital that is often left out.
constexpr std::pair<std::string_view, UnitRow> kLowerCaseSymbols[] = {
    {"n", "newtons"_unit},
    {"w", "watts"_unit},
    {"pa", "pascals"_unit},
    {"ah", "ampereHours"_unit},
    {"mah", "milliampereHours"_unit},
};

/// Symbols that depend on the measurement system, or mean something else to most people.
constexpr std::string_view kAmbiguousSymbols[] = {"pt", "MPG", "tsp", "tbsp", "gal", "cup", "K"};

/// Amperes are shown as "amps", and yet written "A".
constexpr std::pair<std::string_view, UnitRow> kAmpereSymbols[] = {
    {"A", "amperes"_unit},       {"mA", "milliamperes"_unit}, {"μA", "microamperes"_unit},
    {"µA", "microamperes"_unit}, {"uA", "microamperes"_unit}, {"kA", "kiloamperes"_unit},
    {"MA", "megaamperes"_unit},
};

constexpr std::string_view kMu = "μ";         // Greek letter, as in the catalogue's symbols
constexpr std::string_view kMicroSign = "µ";  // as most keyboards have it

TextMap<UnitRow> map_identifiers() {
  TextMap<UnitRow> rows;
  for (UnitRow row = 0; row < units().size(); ++row) {
    rows.emplace(unit_at(row).identifier, row);
  }
  return rows;
}

/// Of units with the same symbol the first is found.
StringMap<UnitRow> map_symbols() {
  StringMap<UnitRow> rows;
  for (UnitRow row = 0; row < units().size(); ++row) {
    const std::string_view symbol = unit_at(row).symbol;
    if (symbol.empty()) continue;
    rows.try_emplace(symbol, row);
    if (symbol.starts_with(kMu)) {
      const std::string unit(symbol.substr(kMu.size()));
      rows.try_emplace(std::string(kMicroSign) + unit, row);
      rows.try_emplace("u" + unit, row);
    }
  }
  for (const std::string_view symbol : kAmbiguousSymbols) rows.erase(symbol);
  for (const auto& [symbol, row] : kAmpereSymbols) rows.try_emplace(symbol, row);
  return rows;
}

TextMap<UnitRow> map_aliases() {
  TextMap<UnitRow> rows;
  for (const Alias& alias : kAliases) rows.emplace(alias.text, alias.row);
  return rows;
}

/// "gb" is the alias of gigabytes, not "Gb" in lower case.
TextMap<UnitRow> map_lower_case_aliases() {
  TextMap<UnitRow> rows;
  for (const Alias& alias : kAliases) {
    if (alias.text == alias.lower_case) rows.emplace(alias.text, alias.row);
  }
  for (const Alias& alias : kAliases) rows.try_emplace(alias.lower_case, alias.row);
  return rows;
}

TextMap<const Spelling*> map_spellings() {
  TextMap<const Spelling*> spellings;
  for (const Spelling& spelling : kSpellings) spellings.emplace(spelling.text, &spelling);
  return spellings;
}

struct Names {
  const TextMap<UnitRow> identifiers = map_identifiers();
  const StringMap<UnitRow> symbols = map_symbols();
  const TextMap<UnitRow> aliases = map_aliases();
  const TextMap<UnitRow> lower_case_aliases = map_lower_case_aliases();
  const TextMap<const Spelling*> spellings = map_spellings();
};

const Names& names() {
  static const auto& names = *new Names;
  return names;
}

template <class Map>
std::optional<UnitRow> find_in(const Map& map, std::string_view text) {
  const auto found = map.find(text);
  if (found == map.end()) return std::nullopt;
  return found->second;
}

/// "kilometre", in lower case.
std::optional<UnitRow> find_prefixed_unit(std::string_view text) {
  for (const SiPrefix& prefix : kSiPrefixes) {
    if (!text.starts_with(prefix.name)) continue;
    const std::string_view word = text.substr(prefix.name.size());
    if (word.empty()) continue;
    for (const PrefixableUnit& unit : kPrefixableUnits) {
      if (std::ranges::find(unit.spellings, word) == unit.spellings.end()) continue;
      return unit_index_by_identifier(std::string(prefix.name).append(unit.identifier));
    }
  }
  return std::nullopt;
}

}  // namespace

std::optional<UnitRow> find_unit(std::string_view text, MeasurementSystem system) {
  if (text == "G") return "grams"_unit;
  if (const auto row = find_in(names().symbols, text)) return row;

  std::string lowered;
  if (std::ranges::any_of(text, [](char c) { return c >= 'A' && c <= 'Z'; })) {
    if (const auto row = find_in(names().aliases, text)) return row;
    lowered = to_ascii_lower(text);
    text = lowered;
  } else {
    const auto* symbol =
        std::ranges::find(kLowerCaseSymbols, text, &std::pair<std::string_view, UnitRow>::first);
    if (symbol != std::end(kLowerCaseSymbols)) return symbol->second;
  }

  if (const auto spelling = names().spellings.find(text); spelling != names().spellings.end()) {
    return spelling->second->rows[static_cast<std::size_t>(system)];
  }
  if (text == "sq meters") return std::nullopt;
  if (const auto row = find_in(names().lower_case_aliases, text)) return row;
  return find_prefixed_unit(text);
}

std::optional<UnitRow> unit_index_by_identifier(std::string_view identifier) {
  return find_in(names().identifiers, identifier);
}

std::optional<UnitRow> find_unit_by_symbol_quotient(UnitRow numerator, UnitRow denominator) {
  std::string symbol(unit_at(numerator).symbol);
  symbol.append("/").append(unit_at(denominator).symbol);
  return unit_alias_lookup(symbol);
}

std::optional<UnitRow> unit_alias_lookup(std::string_view symbol) {
  return find_in(names().symbols, symbol);
}

int max_unit_name_words() {
  static constexpr int kMost = most_words(kAliases, &Alias::text);
  return kMost;
}

}  // namespace calculator
