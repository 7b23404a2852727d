// Background work may use the processor at full speed for a while; then it is held to half a core.
// Each second of processor time keeps the budget busy for two seconds of the clock. What it is busy
// for beyond the burst is the pause that background work is asked to make.
#pragma once

#include <chrono>
#include <optional>

namespace docminer {

class CpuBudget {
 public:
  using Clock = std::chrono::steady_clock;
  using Time = Clock::time_point;
  using Span = std::chrono::nanoseconds;

  void charge(Span cpu_time, Time now = Clock::now());
  /// The pause to make now; zero when there is none. Tells the log when pausing begins and ends.
  Span pause(Time now = Clock::now());
  /// All that was charged.
  Span charged() const { return charged_; }

 private:
  /// While pauses are asked for, and until the budget is half free again.
  struct Episode {
    Time started;
    Time last_over;  // the latest look that found the burst spent
    Span charged_before;
    bool warned = false;
  };

  Span charged_{};
  Time busy_until_{};
  std::optional<Episode> episode_;
};

/// The program's own. Only the thread that serves requests uses it.
CpuBudget& cpu_budget();

}  // namespace docminer
