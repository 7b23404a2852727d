/*
 * Reads a volume's table of files into a new VolumeStore. `enumerate_mft` notes the journal's
 * position, sizes the store by the table's length and asks for batch after batch, which
 * `add_files` puts in. The position has to be taken before the first batch, or changes made during
 * the reading would be lost.
 */
#include "hostwarden/index/enumerate.h"

#include "base/read_at.h"
#include "hostwarden/index/damaged_folders.h"
#include "hostwarden/index/usn_records.h"
#include "hostwarden/logging/targets.h"
#include "log/event.h"
#include "platform/large_memory.h"
#include "platform/volumes.h"

namespace hostwarden {
namespace {

/// Enough for most volumes.
constexpr std::size_t kBytesPerName = 24;

}  // namespace

// `entries` gets its full size at once, because `add_files` checks record numbers against it.
// `names` stays empty and only gets room, by an estimate.
VolumeStore empty_store(char drive, std::size_t limit) {
  VolumeStore store;
  store.volume = drive;
  platform::make_room(store.entries, limit);
  store.entries.resize(limit);
  platform::make_room(store.names, limit * kBytesPerName);
  return store;
}

bool add_files(VolumeStore& store, std::string_view answer) {
  return visit_records(answer, [&](const FileRecord& file) {
    // A file that is newer than the table will be in the journal.
    if (file.record >= store.entries.size()) return true;
    ++store.record_count;
    return put_file(store, file);
  });
}

VolumeResult<VolumeStore> enumerate_mft(char drive, const std::stop_token& stop) {
  platform::Volume volume = TRY(platform::Volume::open(drive));
  log_damaged_folders(volume);
  // The journal goes on from here: what happens from now on, the next pass over it brings. Without
  // a journal the numbers stay 0, and no pass will match them.
  const auto journal = volume.journal().value_or(platform::JournalData{});
  const platform::NtfsData data = TRY(volume.ntfs_data());
  if (data.bytes_per_file_record == 0) return std::unexpected(VolumeError::InvalidVolumeData);
  // A table of 1 MiB with 1024 bytes for each record gives 1024, so record numbers 0 to 1023 fit.
  const std::uint64_t records =
      static_cast<std::uint64_t>(data.mft_valid_length) / data.bytes_per_file_record;
  logging::info(kIndexLog, "Pre-allocating MFT store",
                {{"volume", device_path(drive)}, {"max_records", records}});

  VolumeStore store = empty_store(drive, records);
  store.journal_id = journal.id;
  store.next_usn = journal.next;
  for (std::uint64_t next = 0;;) {
    if (stop.stop_requested()) return std::unexpected(VolumeError::Cancelled);
    const auto answer = volume.enumerate(next);
    // The end of the table arrives as an error, so it has to be told apart before the real ones.
    if (!answer && answer.error().code == platform::kHandleEof) break;
    if (!answer) return std::unexpected(answer.error());
    // An answer starts with the eight bytes that say where to go on. With nothing behind them
    // there are no more records.
    if (answer->size() <= sizeof next) break;
    if (!add_files(store, *answer)) return std::unexpected(VolumeError::InvalidVolumeData);
    next = read_at<std::uint64_t>(*answer, 0);
  }
  logging::info(kIndexLog, "MFT enumeration complete",
                {{"drive", drive},
                 {"record_count", store.record_count},
                 {"records_capacity", store.entries.size()},
                 {"names_bytes", store.names.size()},
                 {"last_usn", store.next_usn},
                 {"journal_id", store.journal_id}});
  return store;
}

}  // namespace hostwarden
