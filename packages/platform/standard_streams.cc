#include "platform/standard_streams.h"

#include <fcntl.h>
#include <unistd.h>

namespace platform {

void open_standard_streams() {
  for (int number = STDIN_FILENO; number <= STDERR_FILENO; ++number) {
    if (fcntl(number, F_GETFD) >= 0) continue;
    // The lowest free number is this one.
    open("/dev/null", number == STDIN_FILENO ? O_WRONLY : O_RDONLY);
  }
}

Result<Descriptor> take_standard_output() {
  Descriptor output(fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, STDERR_FILENO + 1));
  if (!output || dup2(STDERR_FILENO, STDOUT_FILENO) < 0) return last_failure();
  return output;
}

}  // namespace platform
