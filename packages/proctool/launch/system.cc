#include "proctool/launch/system.h"

#include <algorithm>
#include <cstdlib>

#include "base/ignoring_case.h"
#include "platform/child.h"
#include "platform/machine_folder.h"
#include "platform/own_program.h"

namespace proctool {
std::string System::join(std::string folder, std::string_view name) const {
  if (!path_separators.contains(folder.back())) folder += path_separators.front();
  return folder.append(name);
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
  std::erase(folders, "");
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
      .is_program = platform::is_program,
  };
  if (const auto own = platform::own_program()) system.folders.push_back(own->parent_path());
  system.folders.push_back(platform::machine_folder() / "System32");
  const char* const path = std::getenv("PATH");
  for (std::string& folder : system.split_list(path ? path : "")) {
    system.folders.push_back(std::move(folder));
  }
  return system;
}

}  // namespace proctool
