// The command lines of programs: one text each, which the program splits into its arguments again.
#pragma once

#include <expected>
#include <string>
#include <vector>

namespace proctool {

/// Errors of a launch are texts for the host's log.
template <class T>
using LaunchResult = std::expected<T, std::string>;

struct Arguments {
  std::vector<std::string> texts;
  bool are_verbatim = false;  // the caller has written the command line himself
};

std::string child_command_line(const std::string& command, const Arguments& arguments);
std::string terminal_command_line(const std::string& program, const Arguments& arguments);

/// What the interpreter of batch files is started with. It would take parts of a careless line for
/// commands of their own, and replace variables.
LaunchResult<std::string> batch_command_line(const std::string& script, const Arguments& arguments);

}  // namespace proctool
