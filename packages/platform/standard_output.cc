/*
 * Duplicates standard output above the three standard descriptors before replacing it with
 * standard error, or it would be lost.
 */
#include "platform/standard_output.h"

#include <fcntl.h>
#include <unistd.h>

namespace platform {

Result<Descriptor> take_standard_output() {
  Descriptor output(fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, STDERR_FILENO + 1));
  if (!output || dup2(STDERR_FILENO, STDOUT_FILENO) < 0) return last_failure();
  return output;
}

}  // namespace platform
