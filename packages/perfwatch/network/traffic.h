// What processes send and receive, counted for the users that the launcher may know about.
#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "perfwatch/messages.h"

namespace perfwatch {

using ProcessId = std::uint32_t;

/// What is known of a process; each part may be missing.
struct ProcessInfo {
  std::optional<std::string> image;
  std::optional<std::uint32_t> session;
};

enum class Direction { Received, Sent };

/// Events come from one thread, and takes from another.
class Traffic {
 public:
  /// Counted are the processes of one session and the machine's own, which run in session 0.
  explicit Traffic(std::uint32_t session) : session_(session) {}

  /// A process has started. Whatever was known of its id was about another.
  void add_process(ProcessId process, ProcessInfo info);
  void add_bytes(ProcessId process, Direction direction, std::uint32_t bytes);

  /// The processes that are counted though it isn't known yet whose they are. They started before
  /// anybody watched.
  std::unordered_set<ProcessId> take_unknown();

  struct Counts {
    std::vector<NetworkUsage> usages;
    std::vector<ProcessImage> images;  // of the processes that were found out to count
  };
  /// The traffic since the last take, without that of the unknown processes which, as it turns out,
  /// don't count.
  Counts take(std::unordered_map<ProcessId, ProcessInfo> looked_up);

 private:
  /// Processes end unseen, so a full set begins anew: those still there are looked up again.
  static constexpr std::size_t kMostProcesses = 4096;
  using Processes = std::unordered_set<ProcessId>;
  static void insert(Processes& processes, ProcessId process);

  bool is_counted(ProcessId process);
  bool classify(ProcessId process, ProcessInfo info);

  const std::uint32_t session_;
  std::mutex mutex_;
  std::unordered_map<ProcessId, NetworkUsage> usages_;
  std::vector<ProcessImage> images_;
  Processes unknown_, accepted_, rejected_;
  std::unordered_map<ProcessId, ProcessInfo> started_;  // and not seen at work yet
};

}  // namespace perfwatch
