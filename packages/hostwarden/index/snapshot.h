// The file that keeps the indexes of all volumes while no scanner runs: a head, and an archive of
// the stores that Zstandard compressed.
#pragma once

#include <expected>

#include "base/error_chain.h"
#include "hostwarden/index/volume_store.h"

namespace hostwarden {

template <class T>
using SnapshotResult = std::expected<T, ErrorChain>;

/// The stores of the file; none where there is no file yet.
SnapshotResult<VolumeMap> load_snapshot();
/// Replaces the file. Whatever goes wrong, the old one stays whole.
SnapshotResult<void> persist_snapshot(const VolumeMap& volumes);

}  // namespace hostwarden
