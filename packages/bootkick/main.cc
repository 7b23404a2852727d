// Starts the launcher, in one mode only after an update of its package has finished.
#include "bootkick/launch.h"
#include "bootkick/log_file.h"
#include "bootkick/update.h"
#include "platform/own_program.h"

int main(int count, char** arguments) {
  using namespace bootkick;
  platform::begin_program();
  const std::vector<std::string> words(arguments + 1, arguments + count);
  const auto command = read_command(words);
  if (!command) return 1;

  std::optional<WaitReport> wait;
  if (command->update) wait = wait_for_update(*command->update, command->application);
  const bool is_blocked = wait && wait->parent == ParentOutcome::Timeout;
  const LaunchReport report = is_blocked ? LaunchReport() : launch(*command);
  log_line(summary(report, wait));
  return report.last.succeeded() ? 0 : 1;
}
