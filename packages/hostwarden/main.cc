#include "hostwarden/commands.h"
#include "hostwarden/logging/init.h"
#include "log/print_error.h"
#include "platform/new_files.h"
#include "platform/own_program.h"

int main(int count, char** arguments) {
  platform::begin_program();
  // What the service makes is relied on with all rights: no other user may write to it.
  platform::protect_new_files();
  // Every command works without a log, too.
  [[maybe_unused]] const auto logged = hostwarden::init_logging();
  const std::vector<std::string> words(arguments + std::min(count, 1), arguments + count);
  const auto result = hostwarden::run_command(words);
  hostwarden::finish_log();
  if (result) return 0;
  logging::print_error("Error: {}", result.error().with_causes());
  return 1;
}
