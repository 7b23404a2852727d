#pragma once

#include <chrono>

#include "platform/event.h"

namespace platform {

/// Rings once, after a time that can be set anew until then, and that passes also while the machine
/// sleeps.
class Timer {
 public:
  Timer();

  void set(std::chrono::nanoseconds time);
  Result<void> wait(Patience patience = {}) const;
  /// Whether it has rung since it was set. Only the first to ask learns it.
  bool take_ring();

 private:
  Descriptor descriptor_;
};

}  // namespace platform
