#pragma once

#include <memory>

#include "context/evaluation_context.h"

namespace numbrain {

/// What one calculator calculates with. Lines that wait for outside data keep it after JavaScript
/// has dropped the calculator. It needs no lock: only the thread of its JavaScript environment
/// uses it, and it never calls JavaScript, which might call back.
struct Engine {
  using Moment = calculator::FixedClock;

  calculator::EvaluationContext context;
  std::shared_ptr<Moment> clock;  // the context's own

  /// Every word of a line means the same "now".
  void start_line() { *clock = now(); }
  /// A line goes on with the "now" at which it was first read.
  void resume_line(const Moment& moment) { *clock = moment; }

  static Moment now() {
    return {calculator::system_clock().now(), calculator::system_clock().system_zone()};
  }
};

}  // namespace numbrain
