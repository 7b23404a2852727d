// Bringing the index of a volume up to date from the volume's journal of changes.
#pragma once

#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>
#include <string_view>

#include "hostwarden/index/usn_records.h"
#include "hostwarden/index/volume_error.h"
#include "hostwarden/index/volume_store.h"

namespace hostwarden {

/// What a pass over the journal did.
struct UsnDeltaStats {
  std::uint64_t entries_read = 0;
  std::uint64_t created = 0;
  std::uint64_t deleted = 0;
  std::uint64_t renamed = 0;
  std::uint64_t modified = 0;
  std::uint64_t skipped = 0;
  bool journal_reset = false;  // another journal than the store's: nothing was read, build it anew

  std::uint64_t changes() const { return created + deleted + renamed + modified; }
  /// "UsnDeltaStats { entries_read: 3, created: 1, ... }"
  std::string debug_text() const;
};

/// Shows a record: what happened ("CREATE"), and the path of the file that it happened to.
using ShowChange = std::function<void(std::string_view kind, std::string_view path)>;

/// Stopped, the store is right as far as it was brought, and the next pass goes on from there.
/// After an error it must be built anew. With `show` each record is shown, and nothing is logged.
VolumeResult<UsnDeltaStats> apply_usn_deltas(VolumeStore& store, const std::stop_token& stop,
                                             const ShowChange& show = {});

/// The same for one record. False if the store is full.
bool apply_record(VolumeStore& store, const FileRecord& record, UsnDeltaStats& stats,
                  const ShowChange& show = {});

}  // namespace hostwarden
