#include "hostwarden/scan/messages.h"

#include <ranges>

#include <fmt/ranges.h>

#include "log/event.h"

namespace hostwarden {

std::string Config::debug_text() const {
  const auto quoted = std::views::transform(logging::quoted);
  return fmt::format(
      "Config {{ search_paths: {{{}}}, blocked_search_paths: {{{}}}, include_hidden_files: {}, "
      "respect_ignore_files: {}, exclude_patterns: [{}], volume_parallelism: {} }}",
      fmt::join(search_paths | quoted, ", "), fmt::join(blocked_search_paths | quoted, ", "),
      include_hidden_files, respect_ignore_files, fmt::join(exclude_patterns | quoted, ", "),
      volume_parallelism);
}

}  // namespace hostwarden
