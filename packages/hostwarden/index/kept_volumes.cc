/*
 * Carries the kept indexes between memory and the snapshot file, turning failures into warnings so
 * that a scan can go on.
 */
#include "hostwarden/index/kept_volumes.h"

#include "hostwarden/index/snapshot.h"
#include "hostwarden/logging/targets.h"
#include "log/event.h"

namespace hostwarden {

void load_ntfs_snapshot(KeptVolumes& kept) {
  if (kept.loaded) return;
  // Set before the reading, so a file that failed to load isn't tried again.
  kept.loaded = true;
  auto stored = load_snapshot();
  if (!stored) {
    logging::warn(kScannerLog, "Failed to load persisted snapshot, using empty cache",
                  {{"error", logging::Shown{stored.error().with_causes()}}});
  } else if (stored->empty()) {
    logging::info(kScannerLog, "No persisted snapshot found, starting with empty cache");
  } else {
    logging::info(kScannerLog, "Loaded persisted NTFS snapshot", {{"volumes", stored->size()}});
    // `merge` leaves drives that are already kept as they are. It also takes the others out of
    // `stored`, so their number is logged before.
    kept.volumes.merge(*stored);
  }
}

void persist_ntfs_snapshot(KeptVolumes& kept, const VolumeMap& volumes) {
  if (const auto saved = persist_snapshot(volumes); !saved) {
    logging::warn(kScannerLog, "Failed to persist NTFS snapshot",
                  {{"error", logging::Shown{saved.error().with_causes()}}});
    return;
  }
  kept.pending_changes = 0;
  logging::info(kScannerLog, "Persisted NTFS snapshot", {{"volumes", volumes.size()}});
}

}  // namespace hostwarden
