/*
 * Finds the density of a substance by its exact name in a table built into the program, and tells
 * how many words a name starting with a given word can span. The indexes over that table are made
 * on first use.
 */
#include "facts/facts.h"
#include "text/name_lengths.h"
#include "text/string_map.h"

namespace calculator {
namespace {

struct Substance {
  std::string_view name;
  Decimal density;  // grams per milliliter
};

constexpr Substance kSubstances[] = {
#include "tables/densities.inc"
};

}  // namespace

std::optional<Decimal> substance_density(std::string_view name) {
  static const RowIndex kByName(kSubstances, &Substance::name);
  const Substance* substance = kByName.find(name);
  return substance != nullptr ? std::optional(substance->density) : std::nullopt;
}

std::uint32_t substance_name_max_words(std::string_view first_word) {
  static const NameLengths lengths(kSubstances, &Substance::name);
  return lengths.most_words(first_word);
}

}  // namespace calculator
