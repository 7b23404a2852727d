// A pattern of an ignore file, in git's format: "*.log", "/build/", "docs/**/draft-?.txt".
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "hostwarden/ignore/character_set.h"

namespace hostwarden {

/// A file that patterns are asked about, and how much may still be compared for it: anybody can
/// write patterns that would take for ever.
struct IgnoreQuestion {
  std::string_view path;  // from the patterns' folder on, with backslashes between the names
  std::string_view name;
  bool is_folder;
  std::size_t steps_left = 10'000;  // far more than ignore files need that are meant well

  /// False where the steps are used up. Then no pattern matches any more.
  bool take_steps(std::size_t steps) {
    steps_left -= std::min(steps, steps_left);
    return steps_left > 0;
  }
};

class IgnorePattern {
 public:
  /// Nothing where no file can match, as with a bracket that isn't closed.
  static std::optional<IgnorePattern> parse(std::string_view text);

  bool matches(IgnoreQuestion& question) const;

 private:
  struct AnyCharacter {};
  struct AnyText {};     // within one name
  struct AnyFolders {};  // none, or some with the backslash behind them
  struct Anything {};
  using Piece =
      std::variant<std::string, CharacterSet, AnyCharacter, AnyText, AnyFolders, Anything>;

  struct Position {
    std::size_t piece;
    std::string_view text;
  };

  bool add_pieces(std::string_view text);
  void add_character(char character);
  static bool take(const Piece& piece, std::string_view& text, IgnoreQuestion& question);
  bool skip_character(Position& position, IgnoreQuestion& question) const;
  bool matches_text(std::string_view text, IgnoreQuestion& question) const;

  std::vector<Piece> pieces_;
  bool only_folders_ = false;
  bool names_only_ = false;  // matches files at any depth
};

}  // namespace hostwarden
