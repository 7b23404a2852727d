// What the ignore files of a volume say about its files. Paths are the system's, `C:\work\a.txt`.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "hostwarden/ignore/ignore_rules.h"

namespace hostwarden {

/// Where a folder has several, the later ones can overrule the earlier ones.
inline constexpr std::string_view kIgnoreFiles[] = {".gitignore", ".ignore", ".kestrixignore"};

class IgnoreIndex {
 public:
  /// Later files of a folder go on where earlier ones end. One that can't be read counts for
  /// nothing, as does one that is too large together with those before.
  void read(std::string_view file);
  void add(std::string_view file, std::string_view content);

  /// The innermost folder with a rule for the file decides. Only the file itself is asked about: a
  /// rule that ignores a folder doesn't reach what is in it, except as "folder/**".
  IgnoreMatch match(std::string_view path, bool is_folder);

  /// Folders with ignore files.
  std::size_t size() const { return folders_.size(); }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  /// Some rules don't count, since together they are too large or would take too long.
  void warn_of_limit(std::string_view path);

  bool is_limited_ = false;
  std::size_t room_ = 4 << 20;  // of text; in memory a rule can take 50 times as much
  std::unordered_map<std::string, IgnoreRules, Hash, std::equal_to<>> folders_;
};

}  // namespace hostwarden
