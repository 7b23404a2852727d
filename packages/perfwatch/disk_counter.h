#pragma once

#include "perfwatch/messages.h"
#include "perfwatch/process_table.h"
#include "perfwatch/stopwatch.h"

namespace perfwatch {

/// Counts what processes read from disks and write to them.
class DiskCounter {
 public:
  static helper::Result<DiskCounter> start();
  helper::Result<DiskCounts> take();
  static bool is_running() { return true; }

  /// What has been added since the last table. A process that is new counts whole.
  std::vector<DiskUsage> update(const ProcessTable& table);

 private:
  struct Bytes {
    std::uint64_t read = 0;
    std::uint64_t written = 0;
  };

  platform::ProcessReader processes_;
  Readings<Bytes> last_;
  Stopwatch stopwatch_;
};

}  // namespace perfwatch
