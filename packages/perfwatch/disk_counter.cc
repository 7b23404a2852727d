/*
 * Turns the totals in the process table into what was added between two takes. `start` takes once
 * and drops the result, so the first answer covers the time since the start, not the whole life of
 * each process.
 */
#include "perfwatch/disk_counter.h"

#include "perfwatch/figures.h"

namespace perfwatch {

helper::Result<DiskCounter> DiskCounter::start() {
  DiskCounter counter;
  TRY(counter.take());
  return counter;
}

helper::Result<DiskCounts> DiskCounter::take() {
  std::vector<DiskUsage> usages = update(TRY(read_process_table(processes_)));
  return DiskCounts{stopwatch_.lap(), std::move(usages)};
}

std::vector<DiskUsage> DiskCounter::update(const ProcessTable& table) {
  std::vector<DiskUsage> usages;
  Readings<Bytes> readings;
  for (const auto& [process, read, written] : table.entries) {
    const Bytes before = last_[process];
    if (read > before.read || written > before.written) {
      usages.push_back({process.id, process.start_time, growth(before.read, read),
                        growth(before.written, written)});
    }
    // Kept also for processes without growth, which the answer leaves out.
    readings[process] = {read, written};
  }
  replace(last_, std::move(readings), table);
  return usages;
}

}  // namespace perfwatch
