#include "platform/process_block.h"

#include <unistd.h>

#include <cstring>
#include <fstream>

#include "platform/process.h"
#include "platform/system_time.h"

namespace platform {
namespace {

/// It is computed from the clock at every look, so one look must do.
SystemTicks boot_time() {
  static const SystemTicks time = [] {
    std::ifstream file("/proc/stat");
    std::int64_t seconds = 0;
    for (std::string name; file >> name && name != "btime";) {
    }
    file >> seconds;
    return kUntil1970 + std::chrono::seconds(seconds);
  }();
  return time;
}

template <class T>
void append(std::string& block, const T& value) {
  block.append(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace

Result<std::string_view> ProcessReader::read() {
  static const auto ticks = static_cast<std::uint64_t>(sysconf(_SC_CLK_TCK));
  block_.clear();
  std::size_t last = 0;
  std::unordered_map<std::uint32_t, Seen> seen;
  for (const std::uint32_t id : TRY(process_ids())) {
    const DiskBytes counted = counted_disk_bytes(id);
    const auto process = figures_of(id);
    if (!process) continue;
    Seen& now = seen[id] = std::move(seen_[id]);
    if (now.start_time != process->start_time) now = {process->start_time};
    now.disk.update(id, counted, process->faults_of_children);

    const auto distance = static_cast<std::uint32_t>(block_.size() - last);
    if (distance > 0) std::memcpy(&block_[last], &distance, sizeof distance);
    last = block_.size();
    append(block_, ProcessHead{.threads = process->threads,
                               .start_time = boot_time().count() +
                                             process->start_time * SystemTicks::period::den / ticks,
                               .id = id});
    block_.append(process->threads * kThreadSize, '\0');
    append(block_, now.disk.own());
  }
  seen_ = std::move(seen);
  return block_;
}

}  // namespace platform
