#include "platform/priority.h"

#include <linux/ioprio.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

Result<void> lower_priority() {
  constexpr int kThisThread = 0, kLowest = 19;
  if (setpriority(PRIO_PROCESS, kThisThread, kLowest) != 0) return last_failure();
  // Not every disk knows priorities.
  syscall(SYS_ioprio_set, IOPRIO_WHO_PROCESS, kThisThread, IOPRIO_PRIO_VALUE(IOPRIO_CLASS_IDLE, 0));
  return {};
}

}  // namespace platform
