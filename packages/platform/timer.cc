/*
 * Wraps a timer descriptor that `wait` polls and `take_ring` reads without blocking. Setting it
 * anew replaces the time and forgets a ring nobody took.
 */
#include "platform/timer.h"

#include <sys/timerfd.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <system_error>

namespace platform {

Timer::Timer() : descriptor_(timerfd_create(CLOCK_BOOTTIME, TFD_CLOEXEC | TFD_NONBLOCK)) {
  if (!descriptor_) throw std::system_error(errno, std::generic_category(), "timerfd_create");
}

void Timer::set(std::chrono::nanoseconds time) {
  using namespace std::chrono;
  time = std::max(time, nanoseconds(1));  // 0 would switch it off
  const auto whole = floor<seconds>(time);
  // No interval, so it rings once. 1.5 s becomes 1 s and 500,000,000 ns.
  const itimerspec once = {
      .it_interval = {}, .it_value = {.tv_sec = whole.count(), .tv_nsec = (time - whole).count()}};
  timerfd_settime(descriptor_.number(), 0, &once, nullptr);
}

Result<void> Timer::wait(Patience patience) const {
  return wait_for(descriptor_.number(), POLLIN, patience);
}

bool Timer::take_ring() {
  std::uint64_t rings;
  // Reading resets the count; before a ring it fails at once.
  return read(descriptor_.number(), &rings, sizeof rings) == sizeof rings;
}

}  // namespace platform
