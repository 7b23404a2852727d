// What the lines of one call are evaluated with.
#pragma once

#include <memory>
#include <optional>

#include "context/evaluation_context.h"

namespace numbrain {

/// The time of one line: every word of it means the same "now". Most lines never ask.
class LineClock final : public calculator::Clock {
 public:
  using Moment = calculator::FixedClock;

  void start_line() { moment_.reset(); }
  /// A line goes on with the "now" at which it was first read.
  void resume_line(const Moment& moment) { moment_ = moment; }
  const Moment& moment() const {
    const calculator::Clock& clock = calculator::system_clock();
    if (!moment_) moment_.emplace(clock.now(), clock.system_zone());
    return *moment_;
  }

  absl::Time now() const override { return moment().now(); }
  calculator::TimeZone system_zone() const override { return moment().system_zone(); }

 private:
  mutable std::optional<Moment> moment_;
};

/// What one calculator calculates with. Lines that wait for outside data keep it after JavaScript
/// has dropped the calculator. It needs no lock: only the thread of its JavaScript environment
/// uses it, and it never calls JavaScript, which might call back.
struct Engine {
  calculator::EvaluationContext context;
  std::shared_ptr<LineClock> clock;  // the context's own
};

}  // namespace numbrain
