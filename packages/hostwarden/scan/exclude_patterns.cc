#include "hostwarden/scan/exclude_patterns.h"

#include <algorithm>
#include <limits>

#include "hostwarden/scan/path_text.h"

namespace hostwarden {

ExcludePatterns::ExcludePatterns(const std::vector<std::string>& patterns) {
  for (const std::string& pattern : patterns) add(pattern);
}

void ExcludePatterns::add(std::string_view pattern) {
  const bool keeps = pattern.starts_with('!');
  if (keeps) pattern.remove_prefix(1);
  pattern = without_device_prefix(pattern);
  char drive = 'C';
  if (pattern.size() >= 3 && pattern.substr(1, 2) == R"(:\)") {
    drive = to_capital(pattern.front());
    pattern.remove_prefix(3);
  }
  // Blanks at the end don't count, as in an ignore file.
  std::string with_slashes(pattern.substr(0, pattern.find_last_not_of(' ') + 1));
  std::ranges::replace(with_slashes, '\\', '/');
  drives_[drive].add(with_slashes, keeps ? IgnoreMatch::Kept : IgnoreMatch::Ignored);
}

IgnoreMatch ExcludePatterns::match(std::string_view path, bool is_folder) const {
  const auto drive = drives_.find(path.front());
  if (drive == drives_.end()) return IgnoreMatch::NoDecision;
  const IgnoreRules& rules = drive->second;
  IgnoreQuestion question = {.path = path.substr(path.find('\\') + 1),
                             .name = path.substr(path.rfind('\\') + 1),
                             .is_folder = is_folder,
                             .steps_left = std::numeric_limits<std::size_t>::max()};
  const IgnoreMatch match = rules.match(question);
  const bool is_unwanted = match == IgnoreMatch::NoDecision && !is_folder && rules.keeps_some();
  return is_unwanted ? IgnoreMatch::Ignored : match;
}

}  // namespace hostwarden
