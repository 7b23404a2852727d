#include "platform/process_block.h"

#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "platform/process.h"
#include "platform/system_time.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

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

struct Threads {
  std::uint32_t count = 0;
  std::uint64_t bytes_read = 0;
  std::uint64_t bytes_written = 0;
};

/// Thread by thread: the figures of a whole process hold those of its ended children too.
Threads threads_of(const fs::path& process) {
  Threads threads;
  std::error_code error;
  for (fs::directory_iterator task(process / "task", error), end; !error && task != end;
       task.increment(error)) {
    ++threads.count;
    std::ifstream file(task->path() / "io");
    std::string name;
    for (std::uint64_t value; file >> name >> value;) {
      if (name == "read_bytes:") threads.bytes_read += value;
      if (name == "write_bytes:") threads.bytes_written += value;
    }
  }
  return threads;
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
    const Threads threads = threads_of(fs::path("/proc") / std::to_string(id));
    if (!start_time || process->has_ended()) continue;

    const std::size_t at = block.size();
    const std::size_t disk = at + kEntrySize + threads.count * kThreadSize;
    block.resize(disk + 16);
    if (at > 0) put(block, last, static_cast<std::uint32_t>(at - last));
    put(block, at + 4, threads.count);
    put(block, at + 0x20, boot_time().count() + *start_time * SystemTicks::period::den / ticks);
    put(block, at + 0x50, std::uint64_t{id});
    put(block, disk, threads.bytes_read);
    put(block, disk + 8, threads.bytes_written);
    last = at;
  }
  return block;
}

}  // namespace platform
