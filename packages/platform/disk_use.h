#pragma once

#include <cstdint>

namespace platform {

struct DiskBytes {
  std::int64_t read = 0;
  std::int64_t written = 0;
};

/// What a process has read from disks and written to them, as far as somebody has looked on. The
/// system counts more: once a process has learnt that a child has ended, also all that the child
/// did.
class DiskUse {
 public:
  /// `counted` is what the system counted before it told `faults_of_children`.
  void update(std::uint32_t process, DiskBytes counted, std::uint64_t faults_of_children);
  const DiskBytes& own() const { return own_; }

 private:
  DiskBytes own_;
  DiskBytes counted_;
  DiskBytes ended_;  // what of it isn't from threads that run
  std::uint64_t faults_of_children_ = 0;
};

/// What the system counts for a process.
DiskBytes counted_disk_bytes(std::uint32_t process);

}  // namespace platform
