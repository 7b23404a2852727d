// Checks the unit data and turns it into the rows that the catalogue is compiled from:
//
//   make_unit_tables DATA_FOLDER OUTPUT_FOLDER
//
// Reads units.json, extra-units.json, unit-aliases.tsv and unit-spellings.tsv. Row numbers follow
// from the order of the units in the files, with the SI-prefixed forms that they lack at the end.

#include <algorithm>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "decimal/decimal.h"
#include "text/ascii.h"
#include "units/si_prefix.h"
#include "units/unit_type.h"

namespace calculator {
namespace {

using Json = nlohmann::json;

[[noreturn]] void fail(const std::string& problem) { throw std::runtime_error(problem); }

struct UnitRecord {
  std::string identifier;
  std::string symbol;
  std::string base_identifier;
  Decimal base_value;
  std::string type;
  std::string conversion;  // C++ for how it differs from a multiplication by the base value
};

Decimal read_decimal(const Json& object, const char* key) {
  const std::string text = object.at(key);
  const auto value = Decimal::parse(text);
  if (!value) fail(fmt::format("{} is no decimal: \"{}\"", key, text));
  return *value;
}

std::string literal(const Decimal& value) { return value.to_string() + "_dec"; }

std::string read_conversion(const Json& conversion) {
  const std::string kind = conversion.at("kind");
  const auto parameter = [&](const char* key) { return literal(read_decimal(conversion, key)); };
  if (kind == "ratio") {
    return fmt::format("ratio({}, {})", parameter("numerator"), parameter("denominator"));
  }
  if (kind == "affine") {
    return fmt::format("affine({}, {}, {})", parameter("offset"), parameter("numerator"),
                       parameter("denominator"));
  }
  if (kind == "decibel") return fmt::format("decibel({})", parameter("reference"));
  fail(fmt::format("unknown kind of conversion \"{}\"", kind));
}

/// The enumerator of a unit type is its name with a capital.
std::string read_type(const Json& unit) {
  std::string name = unit.at("unitType");
  if (std::ranges::find(kUnitTypes, name, &UnitTypeInfo::name) == kUnitTypes.end()) {
    fail(fmt::format("unknown unit type \"{}\"", name));
  }
  name[0] = ascii_upper(name[0]);
  return name;
}

UnitRecord read_unit(const Json& unit) {
  return {
      .identifier = unit.at("identifier"),
      .symbol = unit.at("symbol"),
      .base_identifier = unit.at("baseUnitIdentifier"),
      .base_value = read_decimal(unit, "baseUnitValue"),
      .type = read_type(unit),
      .conversion = unit.contains("conversion") ? read_conversion(unit["conversion"]) : "",
  };
}

std::ifstream open(const std::string& path) {
  std::ifstream file(path);
  if (!file) fail(fmt::format("cannot read {}", path));
  return file;
}

/// Every prefix with every unit that takes them, unless the name or the symbol is taken.
void add_prefixed_units(std::vector<UnitRecord>& units) {
  std::set<std::string> identifiers;
  std::set<std::string> symbols;
  for (const UnitRecord& unit : units) {
    identifiers.insert(unit.identifier);
    symbols.insert(unit.symbol);
  }
  for (const PrefixableUnit& prefixable : kPrefixableUnits) {
    const auto found = std::ranges::find(units, prefixable.identifier, &UnitRecord::identifier);
    if (found == units.end()) fail(fmt::format("no unit \"{}\"", prefixable.identifier));
    const UnitRecord base = *found;
    for (const SiPrefix& prefix : kSiPrefixes) {
      UnitRecord unit = base;
      unit.identifier.insert(0, prefix.name);
      unit.symbol.insert(0, prefix.symbol);
      if (identifiers.contains(unit.identifier) || symbols.contains(unit.symbol)) continue;
      identifiers.insert(unit.identifier);
      symbols.insert(unit.symbol);
      unit.base_value = checked_multiply(prefix.factor, base.base_value).value();
      units.push_back(std::move(unit));
    }
  }
}

class Tables {
 public:
  explicit Tables(std::string folder) : folder_(std::move(folder)) {
    read_units("units.json");
    read_units("extra-units.json");
    add_prefixed_units(units_);
    for (std::size_t row = 0; row < units_.size(); ++row) {
      const bool added = rows_.insert_or_assign(units_[row].identifier, row).second;
      // The one unit that both files define.
      if (!added && units_[row].identifier != "nibbles") {
        fail(fmt::format("two units are called \"{}\"", units_[row].identifier));
      }
    }
    for (const UnitRecord& unit : units_) row_of(unit.base_identifier);
  }

  std::string identifiers() const {
    std::string text = fmt::format(
        "// The identifiers of the unit catalogue's rows, in row order.\n#pragma once\n\n"
        "#include <array>\n#include <string_view>\n\nnamespace calculator {{\n\n"
        "inline constexpr std::array<std::string_view, {}> kUnitIdentifiers = {{\n",
        units_.size());
    for (const UnitRecord& unit : units_) text += fmt::format("    \"{}\",\n", unit.identifier);
    return text + "};\n\n}  // namespace calculator\n";
  }

  std::string units() const {
    std::string text;
    for (const UnitRecord& unit : units_) {
      text += fmt::format("unit(\"{}\", \"{}\", \"{}\", {}, UnitType::{}{}),\n", unit.identifier,
                          unit.symbol, unit.base_identifier, literal(unit.base_value), unit.type,
                          unit.conversion.empty() ? "" : ", " + unit.conversion);
    }
    return text;
  }

  /// {"KB", "kb", row}
  std::string aliases() const {
    std::string text;
    for (const auto& [alias, rows] : read_table("unit-aliases.tsv", 1)) {
      text += fmt::format("{{\"{}\", \"{}\", {}}},\n", alias, to_ascii_lower(alias), rows[0]);
    }
    return text;
  }

  /// {"gallon", {metric row, US row, UK row}}
  std::string spellings() const {
    std::string text;
    for (const auto& [spelling, rows] : read_table("unit-spellings.tsv", 3)) {
      text += fmt::format("{{\"{}\", {{{}}}}},\n", spelling, fmt::join(rows, ", "));
    }
    return text;
  }

  std::string currencies(const char* key) const {
    const std::vector<std::string> codes = currencies_.at(key);
    if (!std::ranges::is_sorted(codes)) fail(fmt::format("{} are not sorted", key));
    return fmt::format("\"{}\",\n", fmt::join(codes, "\",\n\""));
  }

 private:
  void read_units(const char* file) {
    const Json document = Json::parse(open(folder_ + "/" + file));
    for (const Json& unit : document.at("units")) {
      try {
        units_.push_back(read_unit(unit));
      } catch (const std::exception& error) {
        fail(fmt::format("{}: {}: {}", file, unit.dump(), error.what()));
      }
    }
    if (document.contains("fiatCurrencies")) currencies_ = document;
  }

  std::size_t row_of(const std::string& identifier) const {
    const auto row = rows_.find(identifier);
    if (row == rows_.end()) fail(fmt::format("no unit is called \"{}\"", identifier));
    return row->second;
  }

  /// Lines of a text and the units that it means, parted by tabs; lines with "#" are comments.
  std::map<std::string, std::vector<std::size_t>> read_table(const char* file,
                                                             std::size_t units) const {
    std::map<std::string, std::vector<std::size_t>> table;
    std::ifstream stream = open(folder_ + "/" + file);
    for (std::string line; std::getline(stream, line);) {
      if (line.starts_with('#')) continue;
      try {
        std::size_t end = line.find('\t');
        const std::string text = line.substr(0, end);
        std::vector<std::size_t> rows;
        while (end != std::string::npos) {
          const std::size_t start = end + 1;
          end = line.find('\t', start);
          rows.push_back(row_of(line.substr(start, end - start)));
        }
        if (rows.size() != units) fail(fmt::format("{} units are wanted", units));
        if (!table.emplace(text, rows).second) fail("the text stands there twice");
      } catch (const std::exception& error) {
        fail(fmt::format("{}: \"{}\": {}", file, line, error.what()));
      }
    }
    return table;
  }

  std::string folder_;
  std::vector<UnitRecord> units_;
  std::map<std::string, std::size_t> rows_;
  Json currencies_;
};

void write(const std::string& path, const std::string& text) {
  std::ofstream file(path);
  file << text;
  if (!file.flush()) fail(fmt::format("cannot write {}", path));
}

}  // namespace
}  // namespace calculator

int main(int, char** arguments) {
  using namespace calculator;
  try {
    const Tables tables(arguments[1]);
    const std::string folder = std::string(arguments[2]) + "/";
    write(folder + "unit_identifiers.h", tables.identifiers());
    write(folder + "units.inc", tables.units());
    write(folder + "unit_aliases.inc", tables.aliases());
    write(folder + "unit_spellings.inc", tables.spellings());
    write(folder + "fiat_currencies.inc", tables.currencies("fiatCurrencies"));
    write(folder + "crypto_currencies.inc", tables.currencies("cryptoCurrencies"));
  } catch (const std::exception& error) {
    std::cerr << "unit data: " << error.what() << '\n';
    return 1;
  }
}
