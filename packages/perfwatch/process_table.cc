#include "perfwatch/process_table.h"

#include <limits>
#include <optional>

#include <fmt/format.h>

#include "base/read_at.h"
#include "log/event.h"

namespace perfwatch {
namespace {

/// None where an entry doesn't fit its layout.
std::optional<ProcessEntry> read_entry(std::string_view entry) {
  if (entry.size() < sizeof(platform::ProcessHead)) return std::nullopt;
  const auto head = read_at<platform::ProcessHead>(entry, 0);
  const std::size_t disk = sizeof head + head.threads * platform::kThreadSize;
  if (entry.size() < disk + 16) return std::nullopt;
  if (head.id > std::numeric_limits<std::uint32_t>::max()) return std::nullopt;
  return ProcessEntry{{static_cast<std::uint32_t>(head.id), head.start_time},
                      read_at<std::uint64_t>(entry, disk),
                      read_at<std::uint64_t>(entry, disk + 8)};
}

}  // namespace

ProcessTable walk_process_table(std::string_view block) {
  ProcessTable table = {.entries = {}, .is_complete = false};
  std::size_t at = 0;
  while (block.size() >= at + 4) {
    const auto distance = read_at<std::uint32_t>(block, at);
    const auto entry = read_entry(block.substr(at, distance == 0 ? block.npos : distance));
    if (!entry) {
      logging::warn("perfwatch::processes",
                    fmt::format("A process table entry at {}, does not fit its layout, reading no "
                                "further",
                                at));
      break;
    }
    // The process 0 is what the machine does when it has nothing to do.
    if (entry->process.id != 0) table.entries.push_back(*entry);
    if (distance == 0) {
      table.is_complete = true;
      break;
    }
    at += distance;
  }
  return table;
}

helper::Result<ProcessTable> read_process_table(platform::ProcessReader& processes) {
  return walk_process_table(TRY(helper::attempt(processes.read(), "read the process table")));
}

}  // namespace perfwatch
