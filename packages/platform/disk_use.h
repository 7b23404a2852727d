#pragma once

#include <cstdint>
#include <map>

namespace platform {

struct DiskBytes {
  std::int64_t read = 0;
  std::int64_t written = 0;
  bool operator==(const DiskBytes&) const = default;
};

/// What the system counts for a process: what all its threads did, and once it has learnt that a
/// child has ended, also what that one did.
DiskBytes counted_disk_bytes(std::uint32_t process);

/// What a process itself has read from disks and written to them, followed from look to look.
class DiskUse {
 public:
  /// `counted` has to be asked for before `faults_of_children`, which tell of ended children.
  void update(std::uint32_t process, DiskBytes counted, std::uint64_t faults_of_children);
  const DiskBytes& own() const { return own_; }

 private:
  DiskBytes own_;
  // At the last look:
  DiskBytes counted_;
  std::map<std::uint32_t, DiskBytes> threads_;
  std::uint64_t faults_of_children_ = 0;
};

}  // namespace platform
