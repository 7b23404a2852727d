// Stacks are most of a kernel trace. Of programs other than the launcher's, only those are kept
// that tell where the processors spent their time.
#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/trace_file.h"

namespace tracetap {

/// Threads, each with its process.
using Threads = std::unordered_map<std::uint32_t, std::uint32_t>;

/// Learns from a trace which processes there are and who started them.
class ProcessScan {
 public:
  void add(const platform::TraceEvent& event);
  /// The threads of processes that neither are the launcher nor descend from it. None where the
  /// trace doesn't know the launcher, or too much to be looked through.
  std::optional<Threads> foreign_threads(std::uint32_t launcher) const;

 private:
  std::unordered_map<std::uint32_t, std::vector<std::uint32_t>> children_;  // by parent
  Threads owners_;  // 0 for a thread id that two processes had
  std::size_t event_count_ = 0;
};

/// Judges the events of a trace, in their order.
class StackFilter {
 public:
  explicit StackFilter(Threads foreign) : foreign_(std::move(foreign)), recent_(kRecent) {}

  bool keeps(const platform::TraceEvent& event);

 private:
  /// An event that a stack may belong to, which comes later and names its time.
  struct Moment {
    std::int64_t time = 0;
    std::uint16_t processor = 0;
    bool drops_stack = false;
  };
  static constexpr std::size_t kRecent = 1 << 14;
  Moment& moment(std::int64_t time) { return recent_[static_cast<std::uint64_t>(time) % kRecent]; }

  void remember(const platform::TraceEvent& event, bool drops_stack);
  bool keeps_stack(const platform::TraceEvent& event);

  const Threads foreign_;
  std::vector<Moment> recent_;  // by the last digits of their times
  /// Threads whose stack was kept as far as it lies in the kernel; the rest follows.
  std::unordered_set<std::uint32_t> unfinished_;
};

}  // namespace tracetap
