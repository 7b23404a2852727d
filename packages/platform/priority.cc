#include "platform/priority.h"

#include <sys/resource.h>

#include <algorithm>

namespace platform {

Result<void> lower_priority(int niceness) {
  constexpr int kThisThread = 0;
  const int lower = std::max(getpriority(PRIO_PROCESS, kThisThread), niceness);
  if (setpriority(PRIO_PROCESS, kThisThread, lower) != 0) return last_failure();
  return {};
}

}  // namespace platform
