// Which events reach the log. The filter is a text such as "info,hostwarden::service=debug": a
// level for all modules, or a module and a level for it and those below.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "log/event.h"

namespace hostwarden {

class LogFilter {
 public:
  /// Empty where a part of the text is malformed. A text without parts lets nothing pass.
  static std::optional<LogFilter> parse(std::string_view text);

  bool passes(logging::Level level, std::string_view target) const;

 private:
  struct Rule {
    std::string target;  // empty for all
    logging::Level level;
  };

  std::vector<Rule> rules_;  // the closest first
};

}  // namespace hostwarden
