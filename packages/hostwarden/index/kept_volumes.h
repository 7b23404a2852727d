// The indexes that a scanner keeps between scans, and in a file while it doesn't run.
#pragma once

#include <cstdint>

#include "hostwarden/index/volume_store.h"

namespace hostwarden {

/// From so many changes on the file is written again.
constexpr std::uint64_t kChangesWorthSaving = 10'000;

struct KeptVolumes {
  VolumeMap volumes;
  std::uint64_t pending_changes = 0;  // since the file was written
  bool loaded = false;                // the file was looked at, as happens once
};

/// Adds the volumes of the file that aren't known yet. Logs what happened and never fails: without
/// the file the volumes are read anew.
void load_ntfs_snapshot(KeptVolumes& kept);

/// Writes `volumes`, which may be others than those kept, and clears the pending changes. A failure
/// is logged, and the changes stay pending.
void persist_ntfs_snapshot(KeptVolumes& kept, const VolumeMap& volumes);

}  // namespace hostwarden
