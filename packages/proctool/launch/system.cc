#include "proctool/launch/system.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "base/ignoring_case.h"
#include "platform/machine_folder.h"
#include "platform/own_program.h"

namespace proctool {
namespace {

namespace fs = std::filesystem;

bool is_executable_file(const std::string& path) {
  std::error_code error;
  const fs::file_status status = fs::status(path, error);
  constexpr fs::perms kExecutable =
      fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;
  return is_regular_file(status) && (status.permissions() & kExecutable) != fs::perms::none;
}

}  // namespace

bool System::is_absolute(std::string_view path) const {
  const bool has_drive = path_separators.contains('\\') && path.substr(1).starts_with(':');
  return !path.empty() && (path_separators.contains(path.front()) || has_drive);
}

std::string System::join(std::string folder, std::string_view path) const {
  if (folder.empty() || is_absolute(path)) return std::string(path);
  if (!path_separators.contains(folder.back())) folder += path_separators.front();
  return folder.append(path);
}

std::vector<std::string> System::split_list(std::string_view list) const {
  std::vector<std::string> folders(1);
  bool is_quoted = false;
  for (const char c : list) {
    if (lists_have_quotes && c == '"') {
      is_quoted = !is_quoted;
    } else if (c == list_separator && !is_quoted) {
      folders.emplace_back();
    } else {
      folders.back() += c;
    }
  }
  return folders;
}

bool has_extension(std::string_view path, std::string_view extension) {
  const std::size_t length = std::min(path.size(), extension.size());
  return equal_ignoring_case(path.substr(path.size() - length), extension);
}

System this_system() {
  System system = {
      .comes_first = [](std::string_view name, std::string_view other) { return name < other; },
      .path_separators = "/",
      .list_separator = ':',
      .lists_have_quotes = false,
      .program_suffix = "",
      .batch_interpreter = "",
      .folders = {},
      .is_program = is_executable_file,
  };
  system.folders = {platform::own_program().value_or(fs::path()).parent_path(),
                    platform::machine_folder() / "System32"};
  const char* const path = std::getenv("PATH");
  for (std::string& folder : system.split_list(path ? path : "")) {
    system.folders.push_back(std::move(folder));
  }
  return system;
}

}  // namespace proctool
