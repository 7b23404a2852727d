// Bringing the index of a volume up to date from the volume's journal of changes.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>

#include "hostwarden/index/volume_error.h"
#include "hostwarden/index/volume_store.h"

namespace hostwarden {

/// What a pass did.
struct UsnDeltaStats {
  std::uint64_t entries_read = 0;
  std::uint64_t created = 0;
  std::uint64_t deleted = 0;
  std::uint64_t renamed = 0;
  std::uint64_t modified = 0;
  std::uint64_t skipped = 0;
  bool journal_reset = false;  // another journal than the store's: nothing was read, build it anew

  std::uint64_t changes() const { return created + deleted + renamed + modified; }
};

/// Stopped, the store is right as far as it was brought, and the next pass goes on from there.
/// After an error it must be built anew.
VolumeResult<UsnDeltaStats> apply_usn_deltas(VolumeStore& store, const std::stop_token& stop);

}  // namespace hostwarden
