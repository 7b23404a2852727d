/*
 * Measures consumed processor time, not elapsed time, from the system's clocks for processes and
 * threads. A process's clock leaves out its children, so process_cpu_time() without an argument
 * adds what getrusage() reports for them.
 */
#include "budget/cpu_time.h"

#include <sys/resource.h>
#include <ctime>

namespace docminer {
namespace {

std::chrono::nanoseconds read_clock(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

}  // namespace

std::chrono::nanoseconds used_cpu_time(const rusage& usage) {
  return std::chrono::seconds(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
         std::chrono::microseconds(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec);
}

std::chrono::nanoseconds process_cpu_time() {
  rusage children{};
  // A child counts only after it has been waited for, so the sum jumps at that moment.
  getrusage(RUSAGE_CHILDREN, &children);
  return read_clock(CLOCK_PROCESS_CPUTIME_ID) + used_cpu_time(children);
}

std::chrono::nanoseconds process_cpu_time(pid_t process) {
  clockid_t clock;
  if (clock_getcpuclockid(process, &clock) != 0) return {};  // it has ended
  return read_clock(clock);
}

std::chrono::nanoseconds thread_cpu_time() { return read_clock(CLOCK_THREAD_CPUTIME_ID); }

}  // namespace docminer
