// A pattern of an ignore file, in git's format: "*.log", "/build/", "docs/**/draft-?.txt".
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "hostwarden/ignore/character_set.h"

namespace hostwarden {

class IgnorePattern {
 public:
  /// Nothing where no file can match, as with a bracket that isn't closed.
  static std::optional<IgnorePattern> parse(std::string_view text);

  /// The path starts at the pattern's folder and has backslashes between its names.
  bool matches(std::string_view path, bool is_folder) const;

 private:
  struct AnyCharacter {};
  struct AnyText {};     // within one name
  struct AnyFolders {};  // none, or some with the backslash behind them
  struct Anything {};
  using Piece =
      std::variant<std::string, CharacterSet, AnyCharacter, AnyText, AnyFolders, Anything>;

  bool add_pieces(std::string_view text);
  void add_character(char character);
  static bool take(const Piece& piece, std::string_view& text);
  bool matches_text(std::string_view text) const;

  std::vector<Piece> pieces_;
  bool only_folders_ = false;
  bool names_only_ = false;  // matches files at any depth
};

}  // namespace hostwarden
