// Turns a table of data/ into rows of C++, so that a wrong row fails the build and nothing is read
// while the calculator runs.
//
//   generate_table elements.tsv elements.inc
//
// A table is UTF-8 text with a row a line and a tab between cells. Its first line names the columns
// and what they hold: "symbol (sorted key)", "atomic mass (decimal)". The result has a line for
// each row, `{"H", 1.008_dec},`, to be included between the braces of an array.

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace {

struct Place {
  std::string file;
  int line = 0;
};

[[noreturn]] void fail(const Place& place, const std::string& message) {
  std::cerr << place.file << ':' << place.line << ": error: " << message << '\n';
  std::exit(EXIT_FAILURE);
}

std::vector<std::string> split_cells(std::string_view line) {
  std::vector<std::string> cells;
  for (std::size_t tab; (tab = line.find('\t')) != line.npos; line.remove_prefix(tab + 1)) {
    cells.emplace_back(line.substr(0, tab));
  }
  cells.emplace_back(line);
  return cells;
}

/// "-12.50"
bool is_plain_number(std::string_view text) {
  if (text.starts_with('-')) text.remove_prefix(1);
  const std::size_t point = std::min(text.find('.'), text.size());
  const auto is_digits = [](std::string_view digits) {
    return !digits.empty() && digits.find_first_not_of("0123456789") == digits.npos;
  };
  return is_digits(text.substr(0, point)) &&
         (point == text.size() || is_digits(text.substr(point + 1)));
}

bool is_hexadecimal(std::string_view text) {
  return text.find_first_not_of("0123456789abcdef") == text.npos;
}

std::string quoted(std::string_view text) {
  std::string literal = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') literal += '\\';
    literal += c;
  }
  return literal + '"';
}

struct ColumnKind {
  std::string_view name;
  bool (*accepts)(std::string_view cell);
  std::string (*write)(std::string_view cell);
};

bool is_text(std::string_view) { return true; }

constexpr ColumnKind kColumnKinds[] = {
    {"text", is_text, quoted},
    {"key", is_text, quoted},         // no two rows have the same
    {"sorted key", is_text, quoted},  // each comes after the one above it, byte by byte
    {"decimal", is_plain_number, [](std::string_view cell) { return std::string(cell) + "_dec"; }},
    {"number", is_plain_number, [](std::string_view cell) { return std::string(cell); }},
    {"hexadecimal", is_hexadecimal, [](std::string_view cell) { return "0x" + std::string(cell); }},
};

struct Column {
  std::string name;
  const ColumnKind* kind;
  std::string last_key;
  std::set<std::string> keys;
};

/// "atomic mass (decimal)"
Column read_heading(const Place& place, const std::string& heading) {
  const std::size_t bracket = heading.find(" (");
  if (bracket != heading.npos && heading.ends_with(')')) {
    const std::string_view kind =
        std::string_view(heading).substr(bracket + 2, heading.size() - bracket - 3);
    const auto* found = std::ranges::find(kColumnKinds, kind, &ColumnKind::name);
    if (found != std::end(kColumnKinds)) return {heading.substr(0, bracket), found, {}, {}};
  }
  fail(place, "column " + quoted(heading) + " does not say what it holds");
}

void check_cell(const Place& place, Column& column, const std::string& cell) {
  const std::string subject = column.name + ' ' + quoted(cell);
  if (cell.empty()) fail(place, column.name + " is missing");
  if (cell.front() == ' ' || cell.back() == ' ' || cell.back() == '\r') {
    fail(place, subject + " has white space around it");
  }
  if (!column.kind->accepts(cell)) {
    fail(place, subject + " is not a " + std::string(column.kind->name));
  }
  if (column.kind->name == "key" && !column.keys.insert(cell).second) {
    fail(place, subject + " stands in an earlier row too");
  }
  if (column.kind->name == "sorted key") {
    if (cell <= column.last_key) fail(place, subject + " must come before the row above it");
    column.last_key = cell;
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) {
    std::cerr << "usage: generate_table TABLE OUTPUT\n";
    return EXIT_FAILURE;
  }
  Place place{argv[1]};
  std::ifstream table(argv[1]);
  std::string line;
  std::string rows;
  std::vector<Column> columns;
  while (std::getline(table, line)) {
    ++place.line;
    const std::vector<std::string> cells = split_cells(line);
    if (columns.empty()) {
      for (const std::string& heading : cells) columns.push_back(read_heading(place, heading));
      continue;
    }
    if (cells.size() != columns.size()) {
      fail(place, "the row has " + std::to_string(cells.size()) + " cells, the table " +
                      std::to_string(columns.size()) + " columns");
    }
    rows += '{';
    for (std::size_t i = 0; i < cells.size(); ++i) {
      check_cell(place, columns[i], cells[i]);
      if (i > 0) rows += ", ";
      rows += columns[i].kind->write(cells[i]);
    }
    rows += "},\n";
  }
  if (rows.empty()) fail(place, "the table has no rows");

  std::ofstream output(argv[2]);
  output << rows << std::flush;
  return output ? EXIT_SUCCESS : EXIT_FAILURE;
}
