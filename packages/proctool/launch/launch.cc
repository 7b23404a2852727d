#include "proctool/launch/launch.h"

#include <algorithm>

#include "base/try.h"

namespace proctool {
namespace {

namespace fs = std::filesystem;

LaunchResult<void> check_texts(const Command& command) {
  const auto has_nul = [](const std::string& text) { return text.contains('\0'); };
  const auto has_nul_in_either = [&](const auto& variable) {
    return has_nul(variable.first) || has_nul(variable.second);
  };
  if (has_nul(command.program) || has_nul(command.folder) ||
      std::ranges::any_of(command.arguments.texts, has_nul) ||
      std::ranges::any_of(command.variables, has_nul_in_either)) {
    return std::unexpected("nul byte found in provided data");
  }
  return {};
}

/// The system cuts blanks and full stops off the end of a path.
bool is_batch_file(std::string_view program) {
  program = program.substr(0, program.find_last_not_of(" .") + 1);
  return has_extension(program, ".bat") || has_extension(program, ".cmd");
}

LaunchResult<platform::Start> start(const System& system, const Command& command,
                                    const Environment& environment, std::string program,
                                    std::string command_line) {
  if (!system.batch_interpreter.empty() && is_batch_file(program)) {
    command_line = TRY(batch_command_line(program, command.arguments));
    program = system.batch_interpreter;
  }
  std::error_code error;
  platform::Start start;
  start.program = fs::absolute(program, error);
  start.command_line = std::move(command_line);
  start.environment = entries_of(environment);
  start.folder = command.folder;
  return start;
}

}  // namespace

Environment environment_of(const System& system, const Command& command) {
  Environment environment(system.comes_first);
  for (const auto& [name, value] : command.variables) environment[name] = value;
  return environment;
}

std::string value_of(const Environment& environment, const char* name) {
  const auto found = environment.find(name);
  return found == environment.end() ? std::string() : found->second;
}

std::vector<std::string> entries_of(const Environment& environment) {
  std::vector<std::string> entries;
  for (const auto& [name, value] : environment) entries.push_back(name + "=" + value);
  return entries;
}

LaunchResult<platform::Start> child_start(const System& system, const Command& command) {
  TRY(check_texts(command));
  const Environment environment = environment_of(system, command);
  std::string program = TRY(find_child_program(system, command.program, environment));
  return start(system, command, environment, std::move(program),
               child_command_line(command.program, command.arguments));
}

LaunchResult<platform::Start> terminal_start(const System& system, const Command& command) {
  TRY(check_texts(command));
  const Environment environment = environment_of(system, command);
  const std::string program = TRY(find_terminal_program(system, command.program, environment));
  auto result = TRY(start(system, command, environment, program,
                          terminal_command_line(program, command.arguments)));
  std::error_code ignored;
  for (const char* const home : {"USERPROFILE", "HOME"}) {
    if (!is_directory(result.folder, ignored)) result.folder = value_of(environment, home);
  }
  if (!is_directory(result.folder, ignored)) result.folder.clear();
  return result;
}

}  // namespace proctool
