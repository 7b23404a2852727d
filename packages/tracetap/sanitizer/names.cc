#include "tracetap/sanitizer/names.h"

#include <algorithm>

#include <fmt/format.h>

#include "base/ignoring_case.h"

namespace tracetap {
namespace {

/// What stands behind the last separator, which a URL can write in several ways.
std::string_view last_part(std::string_view url) {
  for (const std::string_view separator : {"/", "\\", "%2F", "%2f", "%5C", "%5c"}) {
    const std::size_t at = url.rfind(separator);
    if (at != url.npos) url.remove_prefix(at + separator.size());
  }
  return url.substr(0, url.find(';'));
}

}  // namespace

std::string file_name(std::string_view path) {
  return std::string(path.substr(path.find_last_of("\\/") + 1));
}

std::string script_name(std::string_view url) {
  url = url.substr(0, url.find_first_of("?#"));
  const std::size_t colon = url.find_first_of(":/\\");
  if (colon != url.npos && url[colon] == ':') {
    const std::string_view scheme = url.substr(0, colon), rest = url.substr(colon + 1);
    if (equal_ignoring_case(scheme, "data")) return "";  // the script itself
    if (!rest.starts_with('/') && !rest.starts_with('\\')) {
      // Only the runtime's own scripts, and those that a page made, have names without a path.
      const bool is_named =
          equal_ignoring_case(scheme, "node") || equal_ignoring_case(scheme, "blob");
      return std::string(is_named ? last_part(url) : "");
    }
    url = rest;
  }
  if (url.starts_with("//")) url.remove_prefix(std::min(url.find_first_of("/\\", 2), url.size()));
  return std::string(last_part(url));
}

std::string function_name(std::string_view name) {
  for (std::size_t blank = name.find(' '); blank != name.npos; blank = name.find(' ', blank + 1)) {
    const std::string_view script = name.substr(blank + 1);
    const std::size_t separator = script.find_first_of("/\\, ");
    if (separator == script.npos || script[separator] == ' ') continue;
    const std::string_view start = script.substr(0, separator);  // a scheme or drive, or nothing
    if (!start.empty() && !start.contains(':')) continue;
    if (start.starts_with("node:")) continue;  // the runtime's own folders are nobody's

    const std::size_t last_letter = script.find_last_not_of("0123456789:");
    const std::size_t end = std::min(script.find(':', last_letter + 1), script.size());
    const std::string_view address = script.substr(0, end), line_and_column = script.substr(end);
    const bool is_path = start.size() <= 2;
    return fmt::format("{} {}{}", name.substr(0, blank),
                       is_path ? file_name(address) : script_name(address), line_and_column);
  }
  return std::string(name);
}

}  // namespace tracetap
