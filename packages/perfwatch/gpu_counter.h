#pragma once

#include <optional>

#include "perfwatch/messages.h"
#include "perfwatch/process_table.h"
#include "perfwatch/stopwatch.h"
#include "platform/graphics.h"

namespace perfwatch {

/// Counts how long graphics adapters work for processes, and what memory these have there. Knows
/// the adapters that were there when it started.
class GpuCounter {
 public:
  static helper::Result<GpuCounter> start();
  helper::Result<GpuCounts> take();
  static bool is_running() { return true; }

 private:
  struct Adapter {
    platform::GraphicsAdapter figures;
    std::uint64_t nodes;
    std::vector<std::uint64_t> own_segments;  // the memory that isn't the machine's
  };
  /// For each node of each adapter, one after the other.
  using NodeTimes = std::vector<std::uint64_t>;

  /// None for adapters that draw nothing, are no hardware, or don't answer.
  static std::optional<Adapter> look_at(const platform::GraphicsAdapter& figures);
  GpuUsage update(ProcessKey process, NodeTimes& times) const;

  std::vector<Adapter> adapters_;
  platform::ProcessReader processes_;
  Readings<NodeTimes> last_;
  Stopwatch stopwatch_;
};

}  // namespace perfwatch
