// All processes of the machine at one moment, in the system's own form: an entry for each, one
// behind the other. An entry is a `ProcessHead`, then `kThreadSize` bytes for each thread, then the
// bytes that the process read from disks, u64, and those that it wrote, u64.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "platform/disk_use.h"
#include "platform/error.h"

namespace platform {

struct ProcessHead {
  std::uint32_t distance = 0;  // to the next entry; 0 in the last
  std::uint32_t threads = 0;
  std::uint8_t unused_before_start[24] = {};
  std::uint64_t start_time = 0;  // in 100 ns since 1601
  std::uint8_t unused_before_id[40] = {};
  std::uint64_t id = 0;
  std::uint8_t unused_behind_id[168] = {};
};
inline constexpr std::size_t kThreadSize = 136;

/// Reads such blocks, and counts what processes do from one to the next.
class ProcessReader {
 public:
  /// The block stays until the next.
  Result<std::string_view> read();

 private:
  struct Seen {
    std::uint64_t start_time = 0;
    DiskUse disk = {};
  };
  std::unordered_map<std::uint32_t, Seen> seen_;
  std::string block_;
};

}  // namespace platform
