#include "hostwarden/scan/entry_filter.h"

#include <algorithm>

#include <unicode/uchar.h>

#include "base/ignoring_case.h"
#include "hostwarden/scan/path_text.h"

namespace hostwarden {
namespace {

constexpr std::string_view kNames[] = {"InvalidFile", "Pattern",        "HiddenFile", "Blocked",
                                       "IgnoreFile",  "OutsideAllowed", "DosFilename"};

/// Whether a folder of the path, or the file itself, has a name with this first character.
bool has_name_with(char first, std::string_view path) {
  for (std::size_t i = 0; i + 1 < path.size(); ++i) {
    if (path[i] == '\\' && path[i + 1] == first) return true;
  }
  return false;
}

/// A path covers whatever begins like it, also `C:\Database` for `C:\Data`.
bool is_covered(const std::vector<std::string>& paths, std::string_view path) {
  return std::ranges::any_of(paths, [&](std::string_view start) {
    return equal_ignoring_case(path.substr(0, start.size()), start);
  });
}

bool is_letter_or_digit(char32_t character) {
  return u_isUAlphabetic(character) || (U_GET_GC_MASK(character) & U_GC_N_MASK) != 0;
}

/// Whether a name has the form that the system gives to short names: "PROGRA~1", "AB~12.TXT".
bool looks_like_dos_name(std::string_view name) {
  const std::size_t tilde = name.find('~');
  if (name.size() < 4 || tilde == 0 || tilde == name.npos) return false;
  const std::string_view rest = name.substr(tilde + 1);
  const std::size_t dot = std::min(rest.find('.'), rest.size());
  if (dot == 0 || rest.substr(0, dot).find_first_not_of("0123456789") != rest.npos) return false;
  if (dot == rest.size()) return true;

  std::string_view extension = rest.substr(dot + 1);
  if (extension.empty() || extension.size() > 3) return false;
  while (!extension.empty()) {
    if (!is_letter_or_digit(take_character(extension))) return false;
  }
  return true;
}

}  // namespace

std::string_view name(ExclusionReason reason) { return kNames[static_cast<std::size_t>(reason)]; }

EntryFilter::EntryFilter(const Config& config, IgnoreIndex ignore_files)
    : search_paths_(config.search_paths.begin(), config.search_paths.end()),
      blocked_paths_(config.blocked_search_paths.begin(), config.blocked_search_paths.end()),
      skip_hidden_(!config.include_hidden_files),
      patterns_(config.exclude_patterns),
      ignore_files_(std::move(ignore_files)) {}

std::optional<ExclusionReason> EntryFilter::exclude(const ListedFile& file) {
  using enum ExclusionReason;
  const std::string_view path = without_device_prefix(file.path);
  if (has_name_with('$', path)) return InvalidFile;
  if (looks_like_dos_name(file.name)) return DosFilename;
  if (!search_paths_.empty() && !is_covered(search_paths_, path)) return OutsideAllowed;
  if (skip_hidden_ && (file.is_hidden || has_name_with('.', path))) return HiddenFile;
  if (is_covered(blocked_paths_, path)) return Blocked;
  switch (patterns_.match(path, file.is_directory)) {
    case IgnoreMatch::Ignored:
      return Pattern;
    case IgnoreMatch::Kept:
      return std::nullopt;
    case IgnoreMatch::NoDecision:
      break;
  }
  if (ignore_files_.match(path, file.is_directory) == IgnoreMatch::Ignored) return IgnoreFile;
  return std::nullopt;
}

}  // namespace hostwarden
