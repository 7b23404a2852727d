/*
 * Computes the molar mass of a chemical formula and restores the capitals of one typed in small
 * letters. The `take_` functions share a view of the remaining text and drop from its front what
 * they have read, so each continues where the last one stopped. An unknown symbol or a stray
 * character makes the whole parse give nothing.
 */
#include <algorithm>
#include <vector>

#include "facts/facts.h"
#include "text/ascii.h"
#include "text/string_map.h"

namespace calculator {
namespace {

struct Element {
  std::string_view symbol;
  Decimal mass;  // grams per mole
};

constexpr Element kElements[] = {
#include "tables/elements.inc"
};

// Bounds the recursion of `take_group`: eight brackets deep is accepted, nine is not.
constexpr int kMaxNesting = 8;
// A fifth digit stays in the text, where no element can start with it, so the formula is rejected.
constexpr int kMaxCountDigits = 4;

constexpr bool is_small_letter(char c) { return c >= 'a' && c <= 'z'; }

const Element* find_element(std::string_view symbol) {
  static const RowIndex kBySymbol(kElements, &Element::symbol);
  return kBySymbol.find(symbol);
}

/// Takes the digits of a count; 1 when there are none.
int take_count(std::string_view& rest) {
  int count = 0;
  int digits = 0;
  for (; digits < kMaxCountDigits && !rest.empty() && is_ascii_digit(rest.front()); ++digits) {
    count = count * 10 + (rest.front() - '0');
    rest.remove_prefix(1);
  }
  // Digits are tallied separately so that a written 0 stays 0 and is not mistaken for a missing
  // count.
  return digits > 0 ? count : 1;
}

std::optional<Decimal> take_element(std::string_view& rest) {
  if (!is_ascii_capital(rest.front())) return std::nullopt;
  const auto* end = std::find_if_not(rest.begin() + 1, rest.end(), is_small_letter);
  const std::string_view symbol(rest.begin(), end);
  rest.remove_prefix(symbol.size());
  const Element* element = find_element(symbol);
  return element != nullptr ? std::optional(element->mass) : std::nullopt;
}

/// Takes elements and groups in brackets, at least one, up to a ")" or the end.
std::optional<Decimal> take_group(std::string_view& rest, int nesting) {
  if (nesting > kMaxNesting || rest.empty() || rest.front() == ')') return std::nullopt;
  Decimal total;
  while (!rest.empty() && rest.front() != ')') {
    std::optional<Decimal> mass;
    if (rest.front() == '(') {
      rest.remove_prefix(1);
      mass = take_group(rest, nesting + 1);
      // An empty rest means that the bracket was never closed. If the inner group failed, the
      // character dropped next does not matter, as the missing mass ends the parse.
      if (rest.empty()) return std::nullopt;
      rest.remove_prefix(1);
    } else {
      mass = take_element(rest);
    }
    if (!mass) return std::nullopt;
    const Result<Decimal> sum = add_scaled(total, take_count(rest), *mass);
    if (!sum) return std::nullopt;
    total = *sum;
  }
  return total;
}

/// "na" stands for "Na".
bool is_symbol_in_small_letters(std::string_view letters) {
  std::string symbol(letters);
  symbol.front() = ascii_upper(symbol.front());
  return find_element(symbol) != nullptr;
}

}  // namespace

std::optional<Decimal> parse_chemical_formula(std::string_view formula) {
  static constexpr std::string_view kDot = "·";  // joins the water of a hydrate
  Decimal total;
  for (bool first = true;; first = false) {
    const std::size_t dot = formula.find(kDot);
    std::string_view part = formula.substr(0, dot);
    // Only parts after a dot may start with a count: the 5 in CuSO4·5H2O multiplies the whole
    // water.
    const int count = first ? 1 : take_count(part);
    const std::optional<Decimal> mass = take_group(part, 0);
    // Text left over here begins with a ")" that has no opening bracket.
    if (!mass || !part.empty()) return std::nullopt;
    const Result<Decimal> sum = add_scaled(total, count, *mass);
    if (!sum) return std::nullopt;
    total = *sum;
    if (dot == formula.npos) return total;
    formula.remove_prefix(dot + kDot.size());
  }
}

std::optional<std::string> restore_formula_case(std::string_view formula) {
  if (has_ascii_capital(formula) || std::ranges::none_of(formula, is_ascii_digit)) {
    return std::nullopt;
  }
  // How the text from a character on splits into symbols: in no way, one, or several, and how long
  // the first symbol is then.
  struct Split {
    int ways = 0;
    std::size_t length = 0;
  };
  std::vector<Split> splits(formula.size() + 1);
  // The empty text after the last character counts as one complete split, from which the backward
  // pass builds.
  splits.back().ways = 1;
  for (std::size_t i = formula.size(); i-- > 0;) {
    if (!is_small_letter(formula[i])) {
      splits[i] = {splits[i + 1].ways, 1};
      continue;
    }
    for (std::size_t length = 1; length <= 2 && i + length <= formula.size(); ++length) {
      const int ways = splits[i + length].ways;
      if (ways == 0 || !is_symbol_in_small_letters(formula.substr(i, length))) continue;
      // Two stands for "several": "co2" can be Co or C and O, so it is left alone, while "h2o"
      // splits in one way. `length` is only meaningful when `ways` is 1.
      splits[i] = {std::min(splits[i].ways + ways, 2), length};
    }
  }
  if (splits.front().ways != 1) return std::nullopt;

  std::string restored(formula);
  for (std::size_t i = 0; i < formula.size(); i += splits[i].length) {
    restored[i] = ascii_upper(restored[i]);
  }
  return restored;
}

}  // namespace calculator
