#include "hostwarden/ignore/ignore_rules.h"

#include <algorithm>
#include <ranges>

namespace hostwarden {

void IgnoreRules::add(std::string_view pattern, IgnoreMatch decision) {
  if (auto parsed = IgnorePattern::parse(pattern)) rules_.push_back({*std::move(parsed), decision});
}

IgnoreMatch IgnoreRules::match(IgnoreQuestion& question) const {
  for (const Rule& rule : std::views::reverse(rules_)) {
    if (!question.take_steps(1)) break;
    if (rule.pattern.matches(question)) return rule.decision;
  }
  return IgnoreMatch::NoDecision;
}

bool IgnoreRules::keeps_some() const {
  return std::ranges::find(rules_, IgnoreMatch::Kept, &Rule::decision) != rules_.end();
}

}  // namespace hostwarden
