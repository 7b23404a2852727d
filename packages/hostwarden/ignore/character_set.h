// The brackets of a pattern: "[a-z]", "[!0-9_]", "[[:alpha:]-]".
#pragma once

#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace hostwarden {

/// Takes the first character off a text that isn't empty.
char32_t take_character(std::string_view& text);

class CharacterSet {
 public:
  /// Takes a set off a text, which starts behind the opening bracket. Nothing where the closing one
  /// is missing, or where a class such as "[:alpha:]" has an unknown name.
  static std::optional<CharacterSet> take(std::string_view& text);

  bool contains(char32_t character) const;
  /// How much `contains` compares.
  std::size_t size() const { return ranges_.size(); }

 private:
  bool add_class(std::string_view name);

  std::vector<std::pair<char32_t, char32_t>> ranges_;
  bool inverted_ = false;
};

}  // namespace hostwarden
