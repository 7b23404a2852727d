#pragma once

#include <time.h>

#include <chrono>
#include <cstdint>

namespace platform {

/// The system tells times in 100 ns since 1601.
using SystemTicks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
inline constexpr std::chrono::seconds kUntil1970(11'644'473'600);

/// Counts from the start of the machine. Nobody sets it, and it goes on while the machine sleeps.
struct BootClock {
  using duration = std::chrono::nanoseconds;
  using rep = duration::rep;
  using period = duration::period;
  using time_point = std::chrono::time_point<BootClock>;
  static constexpr bool is_steady = true;

  static time_point now() {
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
  }
};

}  // namespace platform
