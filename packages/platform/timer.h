#pragma once

#include <chrono>

#include "platform/descriptor.h"

namespace platform {

/// Rings once, after a time that can be set anew until then.
class Timer {
 public:
  Timer();

  void set(std::chrono::nanoseconds time);
  /// Whether it has rung since it was set. Only the first to ask learns it.
  bool take_ring();
  /// Readable when it has rung.
  int descriptor() const { return descriptor_.number(); }

 private:
  Descriptor descriptor_;
};

}  // namespace platform
