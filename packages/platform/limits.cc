#include "platform/limits.h"

#include <sys/resource.h>

namespace platform {
namespace {

void limit(int resource, rlim_t most) {
  const rlimit limits{most, most};
  setrlimit(resource, &limits);
}

}  // namespace

void limit_memory([[maybe_unused]] std::uint64_t most_bytes) {
#ifndef __SANITIZE_ADDRESS__  // which reserves the whole address space
  limit(RLIMIT_AS, most_bytes);
#endif
}

void leave_no_core_files() { limit(RLIMIT_CORE, 0); }

}  // namespace platform
