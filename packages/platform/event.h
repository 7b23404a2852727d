// Waiting: for descriptors, for a time, and until somebody calls it off.
#pragma once

#include <poll.h>

#include <chrono>
#include <optional>
#include <span>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Set from any thread; ends the waits that are given it until it is cleared.
class Event {
 public:
  Event();

  void set();
  void clear();
  bool is_set() const;
  /// Readable as soon as the event is set.
  int descriptor() const { return descriptor_.number(); }

 private:
  Descriptor descriptor_;
};

/// What ends a wait early: a time, which fails with `kTimeout`, or an event, with `kAborted`.
struct Patience {
  std::optional<std::chrono::milliseconds> time = std::nullopt;
  const Event* stop = nullptr;
};

/// Waits until a descriptor has one of the events of `poll`; errors and hang-ups count too.
Result<void> wait_for(int descriptor, short events, Patience patience);
/// Waits until one of several descriptors is ready; their `revents` say which.
Result<void> wait_for_any(std::span<pollfd> entries, std::optional<std::chrono::milliseconds> time);
/// Sleeps; false where the event ended that early.
bool sleep_unless(const Event& stop, std::chrono::milliseconds time);

}  // namespace platform
