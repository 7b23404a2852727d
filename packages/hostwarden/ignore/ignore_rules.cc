#include "hostwarden/ignore/ignore_rules.h"

#include <algorithm>
#include <ranges>

namespace hostwarden {

void IgnoreRules::add(std::string_view pattern, IgnoreMatch decision) {
  if (auto parsed = IgnorePattern::parse(pattern)) rules_.push_back({*std::move(parsed), decision});
}

IgnoreMatch IgnoreRules::match(std::string_view path, bool is_folder) const {
  for (const Rule& rule : std::views::reverse(rules_)) {
    if (rule.pattern.matches(path, is_folder)) return rule.decision;
  }
  return IgnoreMatch::NoDecision;
}

bool IgnoreRules::keeps_some() const {
  return std::ranges::find(rules_, IgnoreMatch::Kept, &Rule::decision) != rules_.end();
}

}  // namespace hostwarden
