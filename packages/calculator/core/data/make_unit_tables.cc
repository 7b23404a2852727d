// Checks the unit data and turns it into the rows that the catalogue is compiled from:
//
//   make_unit_tables DATA_FOLDER OUTPUT_FOLDER
//
// Reads units.json and unit_names.tsv. Rows are numbered in the order of the
// units in the file, with the SI-prefixed forms that it lacks at the end.

#include <algorithm>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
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

// Since it never returns, functions with a result, such as read_conversion(), may end in it.
[[noreturn]] void fail(const std::string& problem) { throw std::runtime_error(problem); }

/// Says where a problem was found.
template <class Action>
void at(const std::string& place, Action action) {
  try {
    action();
  } catch (const std::exception& error) {
    // Calls can be nested. Each level puts its place in front, so a message reads from the file to
    // the record to the problem.
    fail(fmt::format("{}: {}", place, error.what()));
  }
}

/// "1000/3600", or a decimal over 1.
struct Ratio {
  // The two parts stay separate because a quotient such as 1000/3600 = 0.2777... has no finite
  // decimal form.
  Decimal numerator;
  Decimal denominator;
};

// units() unpacks these fields by position, so a change of their order must be made there too.
struct UnitRecord {
  std::string identifier;
  std::string symbol;
  std::string base_identifier;
  Ratio base_value;
  std::string type;
  std::string conversion;  // C++, for units that aren't just so many of their base unit
};

Decimal parse_decimal(const std::string& text) {
  const auto value = Decimal::parse(text);
  if (!value) fail(fmt::format("\"{}\" is no decimal", text));
  return *value;
}

Ratio parse_ratio(const std::string& text) {
  const std::size_t slash = text.find('/');
  // Without a slash the whole text is the numerator. "1000/3600" is cut at index 4 into 1000 and
  // 3600.
  if (slash == std::string::npos) return {parse_decimal(text), 1};
  return {parse_decimal(text.substr(0, slash)), parse_decimal(text.substr(slash + 1))};
}

std::string literal(const Decimal& value) { return value.to_string() + "_dec"; }
std::string literals(const Ratio& ratio) {
  return literal(ratio.numerator) + ", " + literal(ratio.denominator);
}

// Returns the text of a C++ call. Only the scale of an affine conversion may be a ratio, and it
// fills two arguments.
std::string read_conversion(const Json& conversion) {
  const std::string kind = conversion.at("kind");
  if (kind == "affine") {
    return fmt::format("affine({}, {})", literal(parse_decimal(conversion.at("offset"))),
                       literals(parse_ratio(conversion.at("scale"))));
  }
  if (kind == "decibel") {
    return fmt::format("decibel({})", literal(parse_decimal(conversion.at("reference"))));
  }
  fail(fmt::format("unknown kind of conversion \"{}\"", kind));
}

/// The enumerator of a unit type is its name with a capital.
std::string read_type(const Json& unit) {
  std::string name = unit.at("unitType");
  // Finds a misspelt type here, with its record named, before it becomes an enumerator in the
  // generated rows.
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
      .base_value = parse_ratio(unit.at("baseUnitValue")),
      .type = read_type(unit),
      .conversion = unit.contains("conversion") ? read_conversion(unit["conversion"]) : "",
  };
}

/// Every prefix with every unit that takes them, unless the name or the symbol is taken.
void add_prefixed_units(std::vector<UnitRecord>& units) {
  std::set<std::string> identifiers;
  std::set<std::string> symbols;
  // The sets start with all units of the file, so a form written there wins over a generated one.
  for (const UnitRecord& unit : units) {
    identifiers.insert(unit.identifier);
    symbols.insert(unit.symbol);
  }
  for (const PrefixableUnit& prefixable : kPrefixableUnits) {
    const auto found = std::ranges::find(units, prefixable.identifier, &UnitRecord::identifier);
    if (found == units.end()) fail(fmt::format("no unit \"{}\"", prefixable.identifier));
    // A copy, because push_back below may move the vector's elements and leave the iterator
    // dangling.
    const UnitRecord base = *found;
    for (const SiPrefix& prefix : kSiPrefixes) {
      UnitRecord unit = base;
      unit.identifier.insert(0, prefix.name);
      unit.symbol.insert(0, prefix.symbol);
      if (identifiers.contains(unit.identifier) || symbols.contains(unit.symbol)) continue;
      identifiers.insert(unit.identifier);
      symbols.insert(unit.symbol);
      // Only the numerator grows: a factor of 1000 turns 1000/3600 into 1000000/3600. The base
      // unit stays the same.
      unit.base_value.numerator =
          checked_multiply(prefix.factor, base.base_value.numerator).value();
      units.push_back(std::move(unit));
    }
  }
}

// The constructor reads units.json, adds the prefixed forms and checks the references; the public
// methods then each return the text of one output file. A unit's index in units_ is its row
// number, on which identifiers(), units() and names() all rely, so units_ must not change after
// rows_ is filled.
class Tables {
 public:
  explicit Tables(std::string folder) : folder_(std::move(folder)) {
    at("units.json", [&] {
      document_ = Json::parse(open("units.json"));
      for (const Json& unit : document_.at("units")) {
        at(unit.dump(), [&] { units_.push_back(read_unit(unit)); });
      }
    });
    // Must come before rows_ is filled, so that names and base units can refer to prefixed forms
    // too.
    add_prefixed_units(units_);
    for (std::size_t row = 0; row < units_.size(); ++row) {
      // Prefixed forms skip identifiers that are taken, so a clash here comes from the file
      // itself.
      if (!rows_.emplace(units_[row].identifier, row).second) {
        fail(fmt::format("two units are called \"{}\"", units_[row].identifier));
      }
    }
    // Called only for its exception when a base unit is unknown. It needs the complete rows_,
    // since a base may stand below the units that use it.
    for (const UnitRecord& unit : units_) row_of(unit.base_identifier);
  }

  std::string identifiers() const {
    std::string text = fmt::format(
        "// The identifiers of the unit catalogue's rows, in row order.\n#pragma once\n\n"
        "#include <array>\n#include <string_view>\n\nnamespace calculator {{\n\n"
        "inline constexpr std::array<std::string_view, {}> kUnitIdentifiers = {{\n",
        units_.size());
    for (const UnitRecord& unit : units_) text += fmt::format("    \"{}\",\n", unit.identifier);
    // This piece doesn't pass through fmt::format, so its braces are single, unlike those above.
    return text + "};\n\n}  // namespace calculator\n";
  }

  std::string units() const {
    std::string text;
    for (const auto& [identifier, symbol, base, base_value, type, conversion] : units_) {
      // The row holds the quotient as one decimal, while linear() gets numerator and denominator
      // separately and so loses nothing to the division.
      const auto value = checked_divide(base_value.numerator, base_value.denominator);
      text += fmt::format(
          "unit(\"{}\", \"{}\", \"{}\", {}, UnitType::{}, {}),\n", identifier, symbol, base,
          literal(value.value()), type,
          conversion.empty() ? fmt::format("linear({})", literals(base_value)) : conversion);
    }
    return text;
  }

  /// {"gallon", {metric row, US row, UK row}}
  std::string names() const {
    std::string text;
    for (const auto& [name, rows] : read_names()) {
      text += fmt::format("{{\"{}\", {{{}}}}},\n", name, fmt::join(rows, ", "));
    }
    return text;
  }

  std::string currencies(const char* key) const {
    const std::vector<std::string> codes = document_.at(key);
    // A list out of order stops the run; it isn't sorted here.
    if (!std::ranges::is_sorted(codes)) fail(fmt::format("{} are not sorted", key));
    // The separator closes one literal and opens the next, so EUR and USD become "EUR", and "USD",
    // on two lines.
    return fmt::format("\"{}\",\n", fmt::join(codes, "\",\n\""));
  }

 private:
  std::ifstream open(const std::string& file) const {
    std::ifstream stream(folder_ + "/" + file);
    if (!stream) fail("cannot be read");
    return stream;
  }

  std::size_t row_of(const std::string& identifier) const {
    const auto row = rows_.find(identifier);
    if (row == rows_.end()) fail(fmt::format("no unit is called \"{}\"", identifier));
    return row->second;
  }

  /// Lines of a name and the units that it means, parted by tabs; lines with "#" are comments.
  std::map<std::string, std::vector<std::size_t>> read_names() const {
    const std::string file = "unit_names.tsv";
    std::map<std::string, std::vector<std::size_t>> names;
    std::ifstream stream = open(file);
    int number = 0;
    for (std::string line; std::getline(stream, line);) {
      // Counts comment lines too, so that the number in a message is the line in the file.
      ++number;
      if (line.starts_with('#')) continue;
      at(fmt::format("{}:{}", file, number), [&] {
        std::istringstream cells(line);
        std::string name;
        std::getline(cells, name, '\t');
        std::vector<std::size_t> rows;
        for (std::string unit; std::getline(cells, unit, '\t');) rows.push_back(row_of(unit));
        // A single unit serves metric, US and UK alike: {7} becomes {7, 7, 7}. This must precede
        // the check for three, which also rejects a blank line, as that names no unit.
        if (rows.size() == 1) rows.resize(3, rows[0]);
        if (rows.size() != 3) fail("one unit is wanted, or three");
        if (!names.emplace(name, rows).second) fail(fmt::format("a second \"{}\"", name));
      });
    }
    return names;
  }

  std::string folder_;
  Json document_;
  std::vector<UnitRecord> units_;
  std::map<std::string, std::size_t> rows_;
};

/// Files that stay as they were are left alone, so that nothing is compiled again for them.
void write(const std::string& path, const std::string& text) {
  std::ifstream old(path);
  // A file that doesn't exist yet fails the first test and is written.
  if (old && std::string(std::istreambuf_iterator(old), {}) == text) return;
  std::ofstream file(path);
  file << text;
  if (!file.flush()) fail(fmt::format("cannot write {}", path));
}

}  // namespace
}  // namespace calculator

int main(int, char** arguments) {
  using namespace calculator;
  try {
    // Errors in units and their references surface here, before any output. names() and
    // currencies() check their own data when called, by which time earlier files may have been
    // written.
    const Tables tables(arguments[1]);
    const std::string folder = std::string(arguments[2]) + "/";
    write(folder + "unit_identifiers.h", tables.identifiers());
    write(folder + "units.inc", tables.units());
    write(folder + "unit_names.inc", tables.names());
    write(folder + "fiat_currencies.inc", tables.currencies("fiatCurrencies"));
    write(folder + "crypto_currencies.inc", tables.currencies("cryptoCurrencies"));
  } catch (const std::exception& error) {
    std::cerr << "error: " << error.what() << '\n';
    return 1;
  }
}
