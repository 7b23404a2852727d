// What a text means as a unit. Of symbols and names with one text the first counts:
// "Mb" are megabits but "mb" megabytes, "pt" is a point, "G" a gram.

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "text/ascii.h"
#include "text/name_lengths.h"
#include "text/string_map.h"
#include "text/words.h"
#include "units/catalog.h"
#include "units/si_prefix.h"
#include "units/unit_literal.h"

namespace calculator {
namespace {

using RowsBySystem = std::array<UnitRow, 3>;

struct Name {
  std::string_view text;
  RowsBySystem rows;
};
constexpr Name kNames[] = {
#include "units/unit_names.inc"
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

using MeaningMap = StringMap<RowsBySystem>;

constexpr RowsBySystem in_every_system(UnitRow row) { return {row, row, row}; }

/// "kilometre".
void add_prefixed_names(MeaningMap& meanings, const TextMap<UnitRow>& identifiers) {
  for (const SiPrefix& prefix : kSiPrefixes) {
    for (const PrefixableUnit& unit : kPrefixableUnits) {
      const auto row = identifiers.find(std::string(prefix.name).append(unit.identifier));
      if (row == identifiers.end()) continue;
      for (const std::string_view spelling : unit.spellings) {
        if (spelling.empty()) continue;
        meanings.try_emplace(std::string(prefix.name).append(spelling),
                             in_every_system(row->second));
      }
    }
  }
}

/// What texts in lower case mean, whatever the case in which they were written.
MeaningMap map_lower_case(const TextMap<UnitRow>& identifiers) {
  MeaningMap meanings;
  meanings.reserve(2 * std::size(kNames));
  // "gb" is a name of gigabytes, not "Gb" in lower case.
  for (const Name& name : kNames) {
    if (!has_ascii_capital(name.text)) meanings.emplace(name.text, name.rows);
  }
  for (const Name& name : kNames) meanings.try_emplace(to_ascii_lower(name.text), name.rows);
  add_prefixed_names(meanings, identifiers);
  meanings.erase("sq meters");
  return meanings;
}

/// What texts mean as they are written: symbols first, then names in lower case.
MeaningMap map_as_written(const StringMap<UnitRow>& symbols, const MeaningMap& lower_case) {
  MeaningMap meanings;
  meanings.reserve(symbols.size() + lower_case.size());
  meanings.emplace("G", in_every_system("grams"_unit));
  for (const auto& [symbol, row] : symbols) meanings.try_emplace(symbol, in_every_system(row));
  for (const Name& name : kNames) {
    if (has_ascii_capital(name.text)) meanings.try_emplace(name.text, name.rows);
  }
  for (const auto& [symbol, row] : kLowerCaseSymbols) {
    meanings.try_emplace(symbol, in_every_system(row));
  }
  // In capitals they are a currency.
  for (const std::string_view plural : {"kgs", "Kgs"}) {
    meanings.try_emplace(plural, in_every_system("kilograms"_unit));
  }
  meanings.insert(lower_case.begin(), lower_case.end());
  return meanings;
}

/// Of names with several words: any other word may be a unit by itself.
NameLengths measure_names(const MeaningMap& meanings) {
  NameLengths lengths;
  for (const auto& [name, rows] : meanings) {
    if (name.contains(' ')) lengths.add(name);
  }
  return lengths;
}

struct Names {
  const TextMap<UnitRow> identifiers = map_identifiers();
  const StringMap<UnitRow> symbols = map_symbols();
  const MeaningMap lower_case = map_lower_case(identifiers);
  const MeaningMap as_written = map_as_written(symbols, lower_case);
  const NameLengths lengths = measure_names(as_written);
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

}  // namespace

std::optional<UnitRow> find_unit(std::string_view text, MeasurementSystem system) {
  const Names& known = names();
  auto meaning = known.as_written.find(text);
  if (meaning == known.as_written.end()) {
    if (!has_ascii_capital(text)) return std::nullopt;
    meaning = known.lower_case.find(to_ascii_lower(text));
    if (meaning == known.lower_case.end()) return std::nullopt;
  }
  return meaning->second[static_cast<std::size_t>(system)];
}

std::optional<UnitRow> unit_index_by_identifier(std::string_view identifier) {
  return find_in(names().identifiers, identifier);
}

std::optional<UnitRow> find_unit_by_symbol_quotient(UnitRow numerator, UnitRow denominator) {
  std::string symbol(unit_at(numerator).symbol);
  symbol.append("/").append(unit_at(denominator).symbol);
  return find_unit_by_symbol(symbol);
}

std::optional<UnitRow> find_unit_by_symbol(std::string_view symbol) {
  return find_in(names().symbols, symbol);
}

int max_unit_name_words() {
  static constexpr int kMost = most_words(kNames, &Name::text);
  return kMost;
}

std::uint32_t max_unit_name_words(std::string_view first_word) {
  // "light-years" are one word of a line, with a space.
  return std::max(1U, names().lengths.most_words(first_word.substr(0, first_word.find(' '))));
}

}  // namespace calculator
