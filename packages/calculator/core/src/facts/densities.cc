#include <algorithm>

#include "facts/facts.h"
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

constexpr int kMaxNameWords = [] {
  std::ptrdiff_t most = 0;
  for (const auto& [name, density] : kSubstances) {
    most = std::max(most, std::ranges::count(name, ' ') + 1);
  }
  return static_cast<int>(most);
}();

}  // namespace

std::optional<Decimal> substance_density(std::string_view name) {
  static const auto kByName = index_rows(kSubstances, &Substance::name);
  const auto substance = kByName.find(name);
  return substance != kByName.end() ? std::optional(substance->second->density) : std::nullopt;
}

int substance_name_max_words() { return kMaxNameWords; }

}  // namespace calculator
