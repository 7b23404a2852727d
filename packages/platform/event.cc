#include "platform/event.h"

#include <poll.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <cstdint>
#include <system_error>

namespace platform {

Event::Event() : descriptor_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  if (!descriptor_) throw std::system_error(errno, std::generic_category(), "eventfd");
}

void Event::set() {
  const std::uint64_t one = 1;
  // It fails only when the counter is full, and then the event is set.
  [[maybe_unused]] const auto written = write(descriptor(), &one, sizeof one);
}

bool Event::is_set() const {
  pollfd entry = {descriptor(), POLLIN, 0};
  return poll(&entry, 1, 0) == 1;
}

Result<void> wait_for(int descriptor, short events, Patience patience) {
  using std::chrono::ceil, std::chrono::milliseconds, std::chrono::steady_clock;
  pollfd entries[] = {{descriptor, events, 0},
                      {patience.stop ? patience.stop->descriptor() : -1, POLLIN, 0}};
  const auto end = steady_clock::now() + patience.time.value_or(milliseconds(0));
  while (true) {
    int time = -1;
    if (patience.time) {
      const auto left = ceil<milliseconds>(end - steady_clock::now()).count();
      time = static_cast<int>(std::clamp<std::int64_t>(left, 0, 1 << 30));
    }
    const int ready = poll(entries, 2, time);
    if (ready < 0 && errno != EINTR) return last_failure();
    if (ready < 0) continue;
    if (entries[1].revents) return failure(kAborted);
    if (entries[0].revents) return {};
    if (patience.time && steady_clock::now() >= end) return failure(kTimeout);
  }
}

bool sleep_unless(const Event& stop, std::chrono::milliseconds time) {
  return !wait_for(stop.descriptor(), POLLIN, {.time = time});
}

}  // namespace platform
