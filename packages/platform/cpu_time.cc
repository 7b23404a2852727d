#include "platform/cpu_time.h"

#include <ctime>

namespace platform {
namespace {

std::chrono::nanoseconds read_clock(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

}  // namespace

std::chrono::nanoseconds process_cpu_time() { return read_clock(CLOCK_PROCESS_CPUTIME_ID); }

std::chrono::nanoseconds process_cpu_time(pid_t process) {
  clockid_t clock;
  if (clock_getcpuclockid(process, &clock) != 0) return {};  // it has ended
  return read_clock(clock);
}

}  // namespace platform
