#pragma once

#include <chrono>

#include <sys/types.h>

namespace platform {

/// What this process used.
std::chrono::nanoseconds process_cpu_time();
/// What another process has used by now.
std::chrono::nanoseconds process_cpu_time(pid_t process);

}  // namespace platform
