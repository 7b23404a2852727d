#include "platform/priority.h"

#include <linux/ioprio.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>

namespace platform {

Result<void> lower_priority() {
  constexpr int kThisThread = 0;
  // A tenth of what others get. With the lowest, 19, a second's work takes more than a minute where
  // others are busy, and whoever waits gives up.
  constexpr int kLow = 10;
  const int lower = std::max(getpriority(PRIO_PROCESS, kThisThread), kLow);
  if (setpriority(PRIO_PROCESS, kThisThread, lower) != 0) return last_failure();
  // Not every disk knows priorities.
  constexpr int kLastInLine = 7;
  syscall(SYS_ioprio_set, IOPRIO_WHO_PROCESS, kThisThread,
          IOPRIO_PRIO_VALUE(IOPRIO_CLASS_BE, kLastInLine));
  return {};
}

}  // namespace platform
