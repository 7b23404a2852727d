#include "hostwarden/logging/filter.h"

#include <algorithm>
#include <ranges>

#include "base/ignoring_case.h"

namespace hostwarden {
namespace {

using logging::Level;

std::optional<Level> parse_level(std::string_view text) {
  for (const Level level : {Level::Error, Level::Warn, Level::Info, Level::Debug, Level::Trace}) {
    if (equal_ignoring_case(text, name(level))) return level;
  }
  return std::nullopt;
}

bool is_target(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](unsigned char c) {
    return std::isalnum(c) || c == '_' || c == ':';
  });
}

/// Whether a module is the named one or below it.
bool covers(std::string_view rule, std::string_view target) {
  if (!target.starts_with(rule)) return false;
  const std::string_view rest = target.substr(rule.size());
  return rule.empty() || rest.empty() || rest.starts_with("::");
}

}  // namespace

std::optional<LogFilter> LogFilter::parse(std::string_view text) {
  LogFilter filter;
  for (const auto& range : std::views::split(text, ',')) {
    const std::string_view part(range.begin(), range.end());
    if (part.empty()) continue;
    const std::size_t equals = part.find('=');
    const bool has_target = equals != part.npos;
    const std::string_view target = has_target ? part.substr(0, equals) : "";
    const auto level = parse_level(has_target ? part.substr(equals + 1) : part);
    if (!level || (has_target && !is_target(target))) return std::nullopt;
    // Before the others: of two rules for one target the later holds.
    filter.rules_.insert(filter.rules_.begin(), {std::string(target), *level});
  }
  std::ranges::stable_sort(filter.rules_, std::greater(),
                           [](const Rule& rule) { return rule.target.size(); });
  return filter;
}

bool LogFilter::passes(Level level, std::string_view target) const {
  const auto rule = std::ranges::find_if(
      rules_, [&](const Rule& candidate) { return covers(candidate.target, target); });
  return rule != rules_.end() && level <= rule->level;
}

}  // namespace hostwarden
