/*
 * Turns a line of an ignore file into a list of pieces and compares names or paths with it.
 * `parse` strips the outer slashes, sets the two flags and lets `add_pieces` cut up the rest;
 * `matches` picks the name or the whole path, and `matches_text` walks the pieces, going back to a
 * remembered wildcard when one doesn't fit. Slashes become backslashes while parsing, so literals
 * compare directly with Windows paths. All work is paid from the steps of the question, and once
 * they are used up the answer is false.
 */
#include "hostwarden/ignore/pattern.h"

namespace hostwarden {

constexpr char kSeparator = '\\';

std::optional<IgnorePattern> IgnorePattern::parse(std::string_view text) {
  IgnorePattern pattern;
  if (text.ends_with('/')) {
    pattern.only_folders_ = true;
    text.remove_suffix(1);
  }
  // Asked after the last slash is gone but before the first is: "a/" still matches at any depth,
  // while "/a" is bound to its folder.
  pattern.names_only_ = text.find('/') == text.npos;
  if (text.starts_with('/')) text.remove_prefix(1);
  if (text.empty() || !pattern.add_pieces(text)) return std::nullopt;
  return pattern;
}

// Neighbouring characters share one piece: "a/b?" becomes "a\b" and AnyCharacter. A literal is
// never empty, which `skip_character` relies on when it looks at the first character.
void IgnorePattern::add_character(char character) {
  if (pieces_.empty() || !std::holds_alternative<std::string>(pieces_.back())) {
    pieces_.emplace_back(std::string());
  }
  std::get<std::string>(pieces_.back()) += character == '/' ? kSeparator : character;
}

bool IgnorePattern::add_pieces(std::string_view text) {
  for (std::string_view rest = text; !rest.empty();) {
    const std::string_view before = text.substr(0, text.size() - rest.size());
    const char first = rest.front();
    rest.remove_prefix(1);
    switch (first) {
      case '?':
        pieces_.emplace_back(AnyCharacter{});
        break;
      case '[': {
        auto set = CharacterSet::take(rest);
        if (!set) return false;
        pieces_.emplace_back(*std::move(set));
        break;
      }
      case '*': {
        const bool several = rest.starts_with('*');
        rest.remove_prefix(std::min(rest.find_first_not_of('*'), rest.size()));
        // Git also takes "**" for whole folders behind a beginning without wildcards: "lib**/test".
        const bool whole_folders =
            several && (rest.empty() || rest.front() == '/') &&
            (before.ends_with('/') || before.find_first_of("*?[\\") == before.npos);
        if (!whole_folders) {
          pieces_.emplace_back(AnyText{});
        } else if (rest.empty()) {
          pieces_.emplace_back(Anything{});
        } else {
          rest.remove_prefix(1);
          pieces_.emplace_back(AnyFolders{});
        }
        break;
      }
      case '\\':
        // No name holds a backslash.
        if (rest.empty() || rest.front() == '\\') return false;
        add_character(rest.front());
        rest.remove_prefix(1);
        break;
      default:
        add_character(first);
    }
  }
  return true;
}

bool IgnorePattern::matches(IgnoreQuestion& question) const {
  if (only_folders_ && !question.is_folder) return false;
  return matches_text(names_only_ ? question.name : question.path, question);
}

// Takes a literal, a set or any one character off the front of `text`. After a set that doesn't
// fit, `text` is already shorter, so the caller has to go on from a saved position.
bool IgnorePattern::take(const Piece& piece, std::string_view& text, IgnoreQuestion& question) {
  if (const auto* literal = std::get_if<std::string>(&piece)) {
    if (!question.take_steps(text.size() / 64) || !text.starts_with(*literal)) return false;
    text.remove_prefix(literal->size());
    return true;
  }
  if (text.empty() || text.front() == kSeparator) return false;
  const char32_t character = take_character(text);
  const auto* set = std::get_if<CharacterSet>(&piece);
  return !set || (question.take_steps(set->size()) && set->contains(character));
}

/// Leaves out one character, and then those that the next piece can't begin with. False where the
/// name ends.
bool IgnorePattern::skip_character(Position& position, IgnoreQuestion& question) const {
  std::string_view& text = position.text;
  if (text.empty() || text.front() == kSeparator) return false;
  take_character(text);
  const auto* literal = position.piece < pieces_.size()
                            ? std::get_if<std::string>(&pieces_[position.piece])
                            : nullptr;
  if (!literal) return true;
  // Jumps to the next place where the literal could begin: for "*.log" and "notes.log" straight
  // from "n" to ".log". A jump across a backslash fails, as "*" stays within one name.
  const std::size_t skipped = std::min(text.find(literal->front()), text.size());
  const bool is_in_name = !text.substr(0, skipped).contains(kSeparator);
  text.remove_prefix(skipped);
  return question.take_steps(skipped / 64) && is_in_name && !text.empty();
}

// What a wildcard takes grows from nothing until the rest fits. Only the last "*" and the last "**"
// are ever tried again: what an earlier one could make room for, the later one reaches as well. So
// no pattern takes exponential time.
bool IgnorePattern::matches_text(std::string_view text, IgnoreQuestion& question) const {
  std::optional<Position> behind_any_text, behind_any_folders;
  for (Position now{0, text}; question.take_steps(1);) {
    if (now.piece < pieces_.size()) {
      // The piece is counted before a wildcard's position is saved, so a retry begins with the
      // piece behind the wildcard.
      const Piece& piece = pieces_[now.piece++];
      if (std::holds_alternative<Anything>(piece)) return true;
      if (std::holds_alternative<AnyText>(piece)) {
        behind_any_text = now;
        continue;
      }
      if (std::holds_alternative<AnyFolders>(piece)) {
        behind_any_folders = now;
        behind_any_text.reset();
        continue;
      }
      if (take(piece, now.text, question)) continue;
    } else if (now.text.empty()) {
      return true;
    }

    // Also reached when the pieces are used up but text is left: "*a" on "aba" first takes the
    // front "a", then tries again at the last one.
    if (behind_any_text && skip_character(*behind_any_text, question)) {
      now = *behind_any_text;
      continue;
    }
    behind_any_text.reset();
    const auto separator =
        behind_any_folders ? behind_any_folders->text.find(kSeparator) : std::string_view::npos;
    if (separator == std::string_view::npos) return false;
    behind_any_folders->text.remove_prefix(separator + 1);
    now = *behind_any_folders;
  }
  return false;
}

}  // namespace hostwarden
