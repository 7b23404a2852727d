// What each process has read and written so far.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <string_view>
#include <vector>

#include "helper/result.h"
#include "platform/process_block.h"

namespace perfwatch {

/// One process, and not a later one with its id.
struct ProcessKey {
  std::uint32_t id;
  std::uint64_t start_time;
  auto operator<=>(const ProcessKey&) const = default;
};

struct ProcessEntry {
  ProcessKey process;
  std::uint64_t bytes_read;
  std::uint64_t bytes_written;
};

struct ProcessTable {
  std::vector<ProcessEntry> entries;
  bool is_complete = true;  // else processes that are missing may still be there
};

helper::Result<ProcessTable> read_process_table(platform::ProcessReader& processes);

/// The entries of a block from the system, up to the first that doesn't fit its layout.
ProcessTable walk_process_table(std::string_view block);

/// What counters remember of each process from one take to the next.
template <class Reading>
using Readings = std::map<ProcessKey, Reading>;

/// New readings take the place of the old. Of processes that the table may have missed the old ones
/// stay: without them, all that such a process ever did would be told as new.
template <class Reading>
void replace(Readings<Reading>& old, Readings<Reading> readings, const ProcessTable& table) {
  if (!table.is_complete) readings.merge(old);
  old = std::move(readings);
}

}  // namespace perfwatch
