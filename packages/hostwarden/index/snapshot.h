// The file that keeps the indexes of all volumes while no scanner runs.
#pragma once

#include <cstdint>
#include <expected>
#include <filesystem>

#include "hostwarden/index/volume_store.h"
#include "log/error_chain.h"

namespace hostwarden {

/// The folder of the program's own files.
std::expected<std::filesystem::path, logging::ErrorChain> data_root_dir();

/// Nothing where there is no file yet.
std::expected<VolumeMap, logging::ErrorChain> load_snapshot();
std::expected<void, logging::ErrorChain> persist_snapshot(const VolumeMap& volumes);

/// From this many changes on it is worth to write the file again.
constexpr std::uint64_t kChangesWorthSaving = 10'000;

/// The indexes that a process keeps between scans.
struct KeptVolumes {
  VolumeMap volumes;
  std::uint64_t pending_changes = 0;  // since the file was written
  bool loaded = false;                // the file was looked at, as happens once
};

/// Adds the volumes of the file that aren't known yet. Logs what happened and never fails: without
/// a file the volumes are read anew.
void load_ntfs_snapshot(KeptVolumes& kept);

/// Writes `volumes`, which may be others than those kept, and clears the pending changes. A failure
/// is logged, and the changes stay pending.
void persist_ntfs_snapshot(KeptVolumes& kept, const VolumeMap& volumes);

}  // namespace hostwarden
