// How a system names its programs, and where it looks for them. Suffixes, quoted folders and batch
// files are other systems'; the tests know one that has them.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace proctool {

struct System {
  /// The order of variables by name. Names of which neither comes first mean the same variable.
  bool (*comes_first)(std::string_view name, std::string_view other);
  std::string_view path_separators;  // any of them separates, the first is written
  char list_separator;               // between the folders of PATH
  bool lists_have_quotes;            // around folders that hold the separator
  std::string_view program_suffix;   // which commands may leave out
  std::string batch_interpreter;     // the program that runs batch files; empty without such files
  std::vector<std::string> folders;  // of programs, looked through after the child's own PATH
  std::function<bool(const std::string& path)> is_program;

  std::string join(std::string folder, std::string_view name) const;
  /// The folders of a variable like PATH. An empty one would be our own current folder, which has
  /// nothing to do with the command.
  std::vector<std::string> split_list(std::string_view list) const;
};

/// Compares the letters of ASCII without their case.
bool has_extension(std::string_view path, std::string_view extension);

/// The one that the host runs on. Reads the host's environment, which only the thread of JavaScript
/// may do.
System this_system();

}  // namespace proctool
