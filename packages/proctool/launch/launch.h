// What the host wants run, and how the system is asked to run it.
#pragma once

#include <map>

#include "platform/child.h"
#include "proctool/launch/command_line.h"
#include "proctool/launch/system.h"

namespace proctool {

struct Command {
  std::string program;
  Arguments arguments;
  std::string folder;
  std::map<std::string, std::string> variables;  // all that the program gets
};

/// The variables as a system sees them. Of those with one name for it, one is left.
using Environment =
    std::map<std::string, std::string, bool (*)(std::string_view, std::string_view)>;
Environment environment_of(const System& system, const Command& command);
/// Empty where there is no such variable.
std::string value_of(const Environment& environment, const char* name);
/// "NAME=value", in the system's order.
std::vector<std::string> entries_of(const Environment& environment);

/// The program that a command means. Bare names are looked for in folders; others start at our own
/// current folder, and the system says whether anything is there.
LaunchResult<std::string> find_child_program(const System& system, const std::string& command,
                                             const Environment& environment);
LaunchResult<std::string> find_terminal_program(const System& system, const std::string& command,
                                                const Environment& environment);

LaunchResult<platform::Start> child_start(const System& system, const Command& command);
/// Without the terminal.
LaunchResult<platform::Start> terminal_start(const System& system, const Command& command);

}  // namespace proctool
