#include "proctool/command_options.h"

namespace proctool {

binding::Result<Command> read_command(const binding::Record& options) {
  using Variables = std::map<std::string, std::string>;
  Command command;
  command.program = TRY(options.required<std::string>("command"));
  command.arguments.texts = TRY(options.required<std::vector<std::string>>("args"));
  command.folder = TRY(options.required<std::string>("cwd"));
  command.variables = TRY(options.required<Variables>("env"));
  return command;
}

}  // namespace proctool
