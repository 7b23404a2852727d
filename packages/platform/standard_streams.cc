#include "platform/standard_streams.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <climits>

#include "platform/event.h"

namespace platform {

Result<Descriptor> take_standard_output() {
  Descriptor output(fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, STDERR_FILENO + 1));
  if (!output || dup2(STDERR_FILENO, STDOUT_FILENO) < 0) return last_failure();
  return output;
}

void outlive_readers() { signal(SIGPIPE, SIG_IGN); }

bool write_error_line(std::string line, std::chrono::milliseconds patience) {
  // Other programs may write there too, so the pipe can't be told not to block. But one that is
  // ready takes this much, and doesn't tear it.
  if (line.size() > PIPE_BUF) {
    line.resize(PIPE_BUF);
    line.back() = '\n';
  }
  if (!wait_for(STDERR_FILENO, POLLOUT, {.time = patience})) return false;
  [[maybe_unused]] const auto written = write(STDERR_FILENO, line.data(), line.size());
  return true;
}

}  // namespace platform
