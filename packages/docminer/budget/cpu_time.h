#pragma once

#include <chrono>

#include <sys/types.h>

struct rusage;

namespace docminer {

/// What this process used, and its children that have ended.
std::chrono::nanoseconds process_cpu_time();
/// What another process has used by now.
std::chrono::nanoseconds process_cpu_time(pid_t process);
std::chrono::nanoseconds thread_cpu_time();
/// What the system says of a child.
std::chrono::nanoseconds used_cpu_time(const rusage& usage);

}  // namespace docminer
