#include "hostwarden/control/helper_arguments.h"

#include <algorithm>

#include <fmt/format.h>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "base/parse_unsigned.h"

namespace hostwarden {
namespace {

using Arguments = std::vector<std::string>;

/// Whether an argument would come to mean something else in a command line.
bool ends_early(std::string_view argument) {
  const int size = static_cast<int>(argument.size());
  for (int at = 0; at < size;) {
    UChar32 character;
    U8_NEXT(argument.data(), at, size, character);
    if (character == '"' || character == 0 || u_isUWhiteSpace(character)) return true;
  }
  return false;
}

/// The client itself, one of its windows, and where the helper reports its crashes.
std::expected<void, std::string> check_ui_access(const Arguments& arguments, pid_t client) {
  if (arguments.size() < 2) return std::unexpected("expected <pid> <hwnd>");
  if (std::ranges::any_of(arguments, ends_early)) {
    return std::unexpected("arguments may not contain whitespace or quotes");
  }
  if (parse_unsigned<std::uint32_t>(arguments[0]) != static_cast<std::uint32_t>(client)) {
    return std::unexpected(
        fmt::format("pid argument {} is not the requesting process {}", arguments[0], client));
  }
  if (!parse_unsigned<std::uint64_t>(arguments[1])) {
    return std::unexpected("hwnd argument is not numeric");
  }
  if (!std::all_of(arguments.begin() + 2, arguments.end(),
                   [](const std::string& flag) { return flag.starts_with("--sentry-"); })) {
    return std::unexpected("only --sentry- flags may follow <pid> <hwnd>");
  }
  return {};
}

}  // namespace

std::expected<Arguments, std::string> helper_arguments(const Launch& request, pid_t client) {
  if (request.helper == HelperKind::UiAccessHelper) {
    if (const auto checked = check_ui_access(request.arguments, client); !checked) {
      return std::unexpected("invalid UI Access helper arguments: " + checked.error());
    }
    return request.arguments;
  }
  if (request.helper == HelperKind::NtfsScanner) return Arguments{"scan"};
  if (request.arguments.empty()) return Arguments{"--host-pid", std::to_string(client)};
  return std::unexpected(
      fmt::format("the {} takes no arguments", names(request.helper).in_refusals));
}

}  // namespace hostwarden
