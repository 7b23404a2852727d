#include "platform/event.h"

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

void Event::clear() {
  std::uint64_t count;
  [[maybe_unused]] const auto taken = read(descriptor(), &count, sizeof count);  // fails if not set
}

bool Event::is_set() const {
  pollfd entry = {descriptor(), POLLIN, 0};
  return poll(&entry, 1, 0) == 1;
}

Result<void> wait_for_any(std::span<pollfd> entries,
                          std::optional<std::chrono::milliseconds> time) {
  using std::chrono::ceil, std::chrono::milliseconds, std::chrono::steady_clock;
  const auto end = steady_clock::now() + time.value_or(milliseconds(0));
  while (true) {
    int left = -1;
    if (time) {
      const auto rest = ceil<milliseconds>(end - steady_clock::now()).count();
      left = static_cast<int>(std::clamp<std::int64_t>(rest, 0, 1 << 30));
    }
    const int ready = poll(entries.data(), entries.size(), left);
    if (ready > 0) return {};
    if (ready < 0 && errno != EINTR) return last_failure();
    if (ready == 0 && steady_clock::now() >= end) return failure(kTimeout);
  }
}

Result<void> wait_for(int descriptor, short events, Patience patience) {
  pollfd entries[] = {{descriptor, events, 0},
                      {patience.stop ? patience.stop->descriptor() : -1, POLLIN, 0}};
  TRY(wait_for_any(entries, patience.time));
  if (entries[1].revents) return failure(kAborted);
  return {};
}

bool sleep_unless(const Event& stop, std::chrono::milliseconds time) {
  return !wait_for(stop.descriptor(), POLLIN, {.time = time});
}

}  // namespace platform
