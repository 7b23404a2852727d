#include <algorithm>

#include "facts/facts.h"
#include "text/sorted_rows.h"

namespace calculator {
namespace {

struct Substance {
  std::string_view name;
  Decimal density;  // grams per milliliter
};

constexpr Substance kSubstances[] = {
#include "tables/densities.inc"
};

constexpr int kMaxNameWords = [] {
  std::ptrdiff_t most = 0;
  for (const auto& [name, density] : kSubstances) {
    most = std::max(most, std::ranges::count(name, ' ') + 1);
  }
  return static_cast<int>(most);
}();

}  // namespace

std::optional<Decimal> substance_density(std::string_view name) {
  const Substance* substance = find_row(kSubstances, &Substance::name, name);
  return substance != nullptr ? std::optional(substance->density) : std::nullopt;
}

int substance_name_max_words() { return kMaxNameWords; }

}  // namespace calculator
