#include "perfwatch/process_table.h"

#include <limits>

#include <fmt/format.h>

#include "base/read_at.h"
#include "log/event.h"
#include "platform/process_block.h"

namespace perfwatch {
namespace {

constexpr std::size_t kEntrySize = 256;
constexpr std::size_t kThreadSize = 136;

}  // namespace

ProcessTable walk_process_table(std::string_view block) {
  ProcessTable table = {.entries = {}, .is_complete = false};
  std::size_t at = 0;
  while (block.size() >= at + 4) {
    const auto distance = read_at<std::uint32_t>(block, at);
    std::string_view entry = block.substr(at);
    if (distance != 0) entry = entry.substr(0, distance);

    const auto disk = [&] {
      return kEntrySize + kThreadSize * std::size_t{read_at<std::uint32_t>(entry, 4)};
    };
    if (entry.size() < kEntrySize || entry.size() < disk() + 16 ||
        read_at<std::uint64_t>(entry, 0x50) > std::numeric_limits<std::uint32_t>::max()) {
      logging::warn("perfwatch::processes",
                    fmt::format("A process table entry at {}, does not fit its layout, reading no "
                                "further",
                                at));
      break;
    }
    const ProcessKey process = {read_at<std::uint32_t>(entry, 0x50),
                                read_at<std::uint64_t>(entry, 0x20)};
    // The process 0 is what the machine does when it has nothing to do.
    if (process.id != 0) {
      table.entries.push_back({process, read_at<std::uint64_t>(entry, disk()),
                               read_at<std::uint64_t>(entry, disk() + 8)});
    }
    if (distance == 0) {
      table.is_complete = true;
      break;
    }
    at += distance;
  }
  return table;
}

helper::Result<ProcessTable> read_process_table() {
  return walk_process_table(
      TRY(helper::attempt(platform::read_process_block(), "read the process table")));
}

}  // namespace perfwatch
