#include "proctool/launch/launch.h"

namespace proctool {
namespace {

bool is_bare(const System& system, const std::string& command) {
  return command.find_first_of(system.path_separators) == std::string::npos;
}

/// The path with another extension, or with one if it has none.
std::string with_extension(const System& system, const std::string& path,
                           const std::string& other) {
  const std::size_t separator = path.find_last_of(system.path_separators);
  const std::size_t name = separator == std::string::npos ? 0 : separator + 1;
  const std::size_t dot = path.rfind('.');
  const bool has_one = dot != std::string::npos && dot > name;
  return path.substr(0, has_one ? dot : path.size()) + other;
}

}  // namespace

LaunchResult<std::string> find_child_program(const System& system, const std::string& command,
                                             const Environment& environment) {
  if (command.empty() || system.path_separators.contains(command.back())) {
    return std::unexpected("program path has no file name");
  }
  std::string name = command;
  if (!is_bare(system, command)) {
    if (!has_extension(command, system.program_suffix)) name += system.program_suffix;
    return system.is_program(name) ? name : command;
  }
  if (!command.contains('.')) name += system.program_suffix;
  std::vector<std::string> folders = system.split_list(value_of(environment, "PATH"));
  folders.insert(folders.end(), system.folders.begin(), system.folders.end());
  for (const std::string& folder : folders) {
    const std::string path = system.join(folder, name);
    if (system.is_program(path)) return path;
  }
  return std::unexpected("program not found");
}

LaunchResult<std::string> find_terminal_program(const System& system, const std::string& command,
                                                const Environment& environment) {
  std::vector<std::string> extensions;
  if (!system.program_suffix.empty()) {
    const std::string list = value_of(environment, "PATHEXT");
    extensions = system.split_list(list.empty() ? ".EXE" : list);
  }
  std::vector<std::string> paths = {command};
  if (is_bare(system, command)) {
    paths = system.split_list(value_of(environment, "PATH"));
    for (std::string& path : paths) path = system.join(path, command);
  }
  for (const std::string& path : paths) {
    if (system.is_program(path)) return path;
    for (const std::string& extension : extensions) {
      const std::string other = with_extension(system, path, extension);
      if (system.is_program(other)) return other;
    }
  }
  if (is_bare(system, command)) return std::unexpected("program not found");
  return command;
}

}  // namespace proctool
