// Counts for the launcher what each process sends, reads, writes and draws.
#include "helper/frame.h"
#include "perfwatch/monitor.h"

// Gives `run_helper` what is particular to this program: `start` makes a `Monitor` in which
// nothing is counted yet, and `handle_request` starts, reads and stops its counters. What
// `run_helper` returns becomes the exit code.
int main(int argument_count, char** arguments) {
  using namespace perfwatch;
  return helper::run_helper(argument_count, arguments,
                            helper::Program<Monitor, Request, Response>{
                                .component = "Perfwatch",
                                .first_line = "Performance monitor initialized",
                                .start = [](const helper::Host& host) -> helper::Result<Monitor> {
                                  return Monitor{.host = host.process.id(),
                                                 .session = host.user.user};
                                },
                                .handle = handle_request});
}
