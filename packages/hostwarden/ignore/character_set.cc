#include "hostwarden/ignore/character_set.h"

#include <algorithm>

#include <unicode/utf8.h>

namespace hostwarden {
namespace {

struct CharacterClass {
  std::string_view name;
  std::string_view ranges;  // the first and the last character of each
};
constexpr CharacterClass kClasses[] = {
    {"alnum", "09AZaz"},   {"alpha", "AZaz"},
    {"blank", "\t\t  "},   {"cntrl", {"\0\x1F\x7F\x7F", 4}},
    {"digit", "09"},       {"graph", "!~"},
    {"lower", "az"},       {"print", " ~"},
    {"punct", "!/:@[`{~"}, {"space", "\t\r  "},
    {"upper", "AZ"},       {"xdigit", "09AFaf"},
};

}  // namespace

char32_t take_character(std::string_view& text) {
  char32_t character;
  std::size_t length = 0;
  U8_NEXT_OR_FFFD(text.data(), length, text.size(), character);
  text.remove_prefix(length);
  return character;
}

bool CharacterSet::add_class(std::string_view name) {
  const auto found = std::ranges::find(kClasses, name, &CharacterClass::name);
  if (found == std::end(kClasses)) return false;
  for (std::size_t i = 0; i < found->ranges.size(); i += 2) {
    ranges_.emplace_back(found->ranges[i], found->ranges[i + 1]);
  }
  return true;
}

std::optional<CharacterSet> CharacterSet::take(std::string_view& text) {
  CharacterSet set;
  set.inverted_ = text.starts_with('!') || text.starts_with('^');
  if (set.inverted_) text.remove_prefix(1);

  // A closing bracket that comes first is a member.
  for (bool first = true; !text.starts_with(']') || first; first = false) {
    if (text.starts_with("[:")) {
      const std::size_t end = text.find(']');
      if (end == text.npos) return std::nullopt;
      if (end > 2 && text[end - 1] == ':') {
        if (!set.add_class(text.substr(2, end - 3))) return std::nullopt;
        text.remove_prefix(end + 1);
        continue;
      }
    }
    const auto take_member = [&]() -> std::optional<char32_t> {
      if (text.starts_with('\\')) text.remove_prefix(1);
      if (text.empty()) return std::nullopt;
      return take_character(text);
    };
    const auto low = take_member();
    if (!low) return std::nullopt;
    auto high = low;
    if (text.starts_with('-') && text.size() > 1 && text[1] != ']') {
      text.remove_prefix(1);
      high = take_member();
      if (!high) return std::nullopt;
    }
    set.ranges_.emplace_back(*low, std::max(*low, *high));
  }
  text.remove_prefix(1);
  return set;
}

bool CharacterSet::contains(char32_t character) const {
  const bool found = std::ranges::any_of(ranges_, [&](const auto& range) {
    return range.first <= character && character <= range.second;
  });
  return found != inverted_;
}

}  // namespace hostwarden
