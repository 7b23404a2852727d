// What the ignore files of a volume say about its files. Paths are the system's, `C:\work\a.txt`.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "hostwarden/ignore/ignore_rules.h"

namespace hostwarden {

bool is_ignore_file(std::string_view name);

class IgnoreIndex {
 public:
  /// Later files of a folder go on where earlier ones end. One that can't be read counts for
  /// nothing, as does one that is too large together with those before.
  void read(std::string_view file);
  void add(std::string_view file, std::string_view content);

  /// The innermost folder with a rule for the file decides. Only the file itself is asked about: a
  /// rule that ignores a folder doesn't reach what is in it, except as "folder/**".
  IgnoreMatch match(std::string_view path, bool is_folder) const;

  /// Folders with ignore files.
  std::size_t size() const { return folders_.size(); }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::size_t room_ = 4 << 20;  // of text; in memory a rule can take 50 times as much
  std::unordered_map<std::string, IgnoreRules, Hash, std::equal_to<>> folders_;
};

}  // namespace hostwarden
