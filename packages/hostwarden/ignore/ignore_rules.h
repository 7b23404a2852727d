// Rules that say which files below a folder count for nothing, one behind the other.
#pragma once

#include <string_view>
#include <vector>

#include "hostwarden/ignore/pattern.h"

namespace hostwarden {

enum class IgnoreMatch { NoDecision, Ignored, Kept };

class IgnoreRules {
 public:
  /// A pattern that no file can match is left out.
  void add(std::string_view pattern, IgnoreMatch decision);

  /// The last rule that matches decides.
  IgnoreMatch match(IgnoreQuestion& question) const;
  /// Whether a rule names files to keep.
  bool keeps_some() const;

 private:
  struct Rule {
    IgnorePattern pattern;
    IgnoreMatch decision;
  };
  std::vector<Rule> rules_;
};

}  // namespace hostwarden
