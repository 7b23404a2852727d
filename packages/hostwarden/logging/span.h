// What a thread is busy with: the log tells it with each event of that time.
#pragma once

#include <span>

#include "log/event.h"

namespace hostwarden {

/// Lasts for a scope, and belongs to the thread that is in it.
class Span {
 public:
  /// The message is the span's name. A log that would leave such an event out leaves out the span.
  explicit Span(logging::Event event);
  Span(const Span&) = delete;
  Span& operator=(const Span&) = delete;
  ~Span();
};

/// The spans that this thread is in, from the outermost.
std::span<const logging::Event> current_spans();

}  // namespace hostwarden
