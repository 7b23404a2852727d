#include "platform/process_block.h"

#include <unistd.h>

#include <cstring>
#include <fstream>

#include <fmt/format.h>

#include "platform/process.h"
#include "platform/system_time.h"

namespace platform {
namespace {

constexpr std::size_t kEntrySize = 256;
constexpr std::size_t kThreadSize = 136;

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

struct DiskBytes {
  std::uint64_t read = 0;
  std::uint64_t written = 0;

  /// Adds those of a process or thread.
  void add(const std::string& folder) {
    std::ifstream file(folder + "/io");
    std::string name;
    for (std::uint64_t value; file >> name >> value;) {
      if (name == "read_bytes:") read += value;
      if (name == "write_bytes:") written += value;
    }
  }
};

/// The figures of a whole process hold those of its ended threads. As soon as it has waited for a
/// child, they hold that one's too: then only the threads that still run tell what is its own.
DiskBytes disk_bytes_of(std::uint32_t process, const std::vector<std::uint32_t>& threads) {
  const std::string folder = fmt::format("/proc/{}", process);
  DiskBytes whole;
  whole.add(folder);
  if (!has_collected_children(process)) return whole;
  DiskBytes sum;
  for (const std::uint32_t thread : threads) sum.add(fmt::format("{}/task/{}", folder, thread));
  return sum;
}

template <class T>
void put(std::string& block, std::size_t at, T value) {
  std::memcpy(&block[at], &value, sizeof value);
}

}  // namespace

Result<std::string> read_process_block() {
  static const auto ticks = static_cast<std::uint64_t>(sysconf(_SC_CLK_TCK));
  std::string block;
  std::size_t last = 0;
  for (const std::uint32_t id : TRY(process_ids())) {
    const auto process = Process::open(static_cast<pid_t>(id));
    if (!process) continue;
    const auto start_time = process->start_time();
    const auto threads = thread_ids(id).value_or(std::vector<std::uint32_t>());
    const DiskBytes disk_bytes = disk_bytes_of(id, threads);
    if (!start_time || process->has_ended()) continue;

    const std::size_t at = block.size();
    const std::size_t disk = at + kEntrySize + threads.size() * kThreadSize;
    block.resize(disk + 16);
    if (at > 0) put(block, last, static_cast<std::uint32_t>(at - last));
    put(block, at + 4, static_cast<std::uint32_t>(threads.size()));
    put(block, at + 0x20, boot_time().count() + *start_time * SystemTicks::period::den / ticks);
    put(block, at + 0x50, std::uint64_t{id});
    put(block, disk, disk_bytes.read);
    put(block, disk + 8, disk_bytes.written);
    last = at;
  }
  return block;
}

}  // namespace platform
