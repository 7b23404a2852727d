// The patterns that a client excludes files with. They read like lines of an ignore file in the
// root folder of a drive: "**/node_modules/**" on C, "D:\build\**" on D.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "hostwarden/ignore/ignore_rules.h"

namespace hostwarden {

class ExcludePatterns {
 public:
  explicit ExcludePatterns(const std::vector<std::string>& patterns);

  /// On a drive with files to keep ("!*.md"), all files but those are ignored.
  IgnoreMatch match(std::string_view path, bool is_folder) const;

 private:
  void add(std::string_view pattern);

  std::map<char, IgnoreRules> drives_;
};

}  // namespace hostwarden
