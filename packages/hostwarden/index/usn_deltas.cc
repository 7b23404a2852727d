#include "hostwarden/index/usn_deltas.h"

#include <algorithm>

#include <fmt/format.h>

#include "base/read_at.h"
#include "hostwarden/index/damaged_folders.h"
#include "hostwarden/logging/targets.h"
#include "log/event.h"
#include "platform/volumes.h"

namespace hostwarden {
namespace {

/// What a record is called after the first of these reasons that it has.
struct Kind {
  std::uint32_t reason;
  std::string_view name;
  bool is_shown_without_file;  // with the name in the record, where the store has no such file
};
constexpr Kind kKinds[] = {
    {platform::kFileDelete, "DELETE", false}, {platform::kRenameNewName, "RENAME", false},
    {platform::kFileCreate, "CREATE", false}, {platform::kBasicInfoChange, "ATTRIB", false},
    {platform::kClose, "CLOSE", true},        {0, "OTHER", true},
};

void show_record(const VolumeStore& store, const FileRecord& record, const ShowChange& show) {
  const Kind& kind = *std::ranges::find_if(
      kKinds, [&](const Kind& row) { return (record.reason & row.reason) == row.reason; });
  if (store.find(record.record)) {
    show(kind.name, store.path(record.record));
  } else if (kind.is_shown_without_file) {
    std::string name;
    append_name(name, record.name);
    show(kind.name, name);
  }
}

bool update(VolumeStore& store, const FileRecord& record, UsnDeltaStats& stats) {
  ++stats.entries_read;
  MftEntry* const known = store.find(record.record);
  if (record.reason & platform::kFileDelete) {
    if (!known) return true;
    known->parent_ref = MftEntry().parent_ref;
    if (store.record_count > 0) --store.record_count;
    ++stats.deleted;
  } else if (record.reason & (platform::kFileCreate | platform::kRenameNewName)) {
    const bool is_rename = known && record.reason & platform::kRenameNewName;
    ++(is_rename ? stats.renamed : stats.created);
    if (!known) ++store.record_count;
    if (record.record >= store.entries.size()) store.entries.resize(record.record + 1);
    return put_file(store, record);
  } else if (record.reason & platform::kBasicInfoChange) {
    if (!known) return true;
    known->attributes = record.attributes;
    ++stats.modified;
  } else {
    ++stats.skipped;
  }
  return true;
}

}  // namespace

std::string UsnDeltaStats::debug_text() const {
  return fmt::format(
      "UsnDeltaStats {{ entries_read: {}, created: {}, deleted: {}, renamed: {}, modified: {}, "
      "skipped: {}, journal_reset: {} }}",
      entries_read, created, deleted, renamed, modified, skipped, journal_reset);
}

bool apply_record(VolumeStore& store, const FileRecord& record, UsnDeltaStats& stats,
                  const ShowChange& show) {
  if (!show) return update(store, record, stats);
  // Of a file that is gone nobody knows the path.
  const bool is_shown_first = (record.reason & platform::kFileDelete) != 0;
  if (is_shown_first) show_record(store, record, show);
  if (!update(store, record, stats)) return false;
  if (!is_shown_first) show_record(store, record, show);
  return true;
}

VolumeResult<UsnDeltaStats> apply_usn_deltas(VolumeStore& store, const std::stop_token& stop,
                                             const ShowChange& show) {
  const auto log = [&](logging::Level level, const char* message,
                       std::vector<logging::Field> fields) {
    if (!show) logging::write({level, kIndexLog, message, std::move(fields)});
  };
  platform::Volume volume = TRY(platform::Volume::open(store.volume));
  const platform::JournalData journal = TRY(volume.journal());
  if (journal.id != store.journal_id) {
    log(logging::Level::Warn, "USN journal ID changed, full rescan required",
        {{"drive", store.volume},
         {"old_journal_id", store.journal_id},
         {"new_journal_id", journal.id}});
    return UsnDeltaStats{.journal_reset = true};
  }
  if (!show) log_damaged_folders(volume);
  if (journal.next == store.next_usn) {
    log(logging::Level::Info, "No journal changes",
        {{"drive", store.volume}, {"usn", store.next_usn}});
    return UsnDeltaStats();
  }

  log(logging::Level::Info, "Reading USN journal deltas",
      {{"drive", store.volume}, {"from_usn", store.next_usn}, {"to_usn", journal.next}});
  UsnDeltaStats stats;
  while (!stop.stop_requested()) {
    const std::string_view answer = TRY(volume.read_journal(store.journal_id, store.next_usn));
    const bool is_whole = visit_records(
        answer, [&](const FileRecord& record) { return apply_record(store, record, stats, show); });
    if (!is_whole) return std::unexpected(VolumeError::InvalidVolumeData);
    const auto next = read_at<std::int64_t>(answer, 0);
    if (next == store.next_usn) break;
    store.next_usn = next;
  }
  log(logging::Level::Info, "USN journal deltas applied",
      {{"drive", store.volume},
       {"stats", logging::Shown{stats.debug_text()}},
       {"new_usn", store.next_usn}});
  return stats;
}

}  // namespace hostwarden
