/*
 * Prints what changed on an NTFS drive by reading its change journal, once or repeatedly.
 * usn_read() takes the drive's store from the saved snapshot, or enumerates the MFT if there is
 * none, then applies the journal's entries to it and prints each change on the way. The store
 * remembers the position reached, so the next pass goes on from there. Once enough changes have
 * gathered, the whole map is saved, unless the chosen start left a gap.
 */
#include "hostwarden/usn_read.h"

#include <charconv>
#include <chrono>
#include <cstdio>
#include <thread>
#include <utility>

#include <fmt/format.h>

#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/filesystem_kind.h"
#include "hostwarden/index/kept_volumes.h"
#include "hostwarden/index/snapshot.h"
#include "hostwarden/index/usn_deltas.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/scan/path_text.h"
#include "log/event.h"

namespace hostwarden {
namespace {

using logging::Shown;

// The wait between two passes in watch mode.
constexpr std::chrono::milliseconds kPause(500);

std::expected<void, ErrorChain> check_filesystem(char drive) {
  const auto kind = detect_filesystem(drive);
  if (!kind) {
    return std::unexpected(ErrorChain(
        fmt::format("Failed to detect filesystem for drive {}: {}", drive, kind.error())));
  }
  if (*kind != FilesystemKind::Ntfs) {
    return std::unexpected(ErrorChain(fmt::format(
        "Drive {}: uses {}, but `usn-read` only supports NTFS volumes", drive, name(*kind))));
  }
  return {};
}

/// The drive's store in the map: the saved one, or a new one.
std::expected<VolumeStore*, ErrorChain> find_store(VolumeMap& volumes, char drive) {
  const auto log = [&](const char* message, const VolumeStore& store) {
    logging::info(
        kProgramLog, message,
        {{"drive", drive}, {"last_usn", store.next_usn}, {"journal_id", store.journal_id}});
  };
  if (const auto saved = volumes.find(drive); saved != volumes.end()) {
    log("Loaded persisted snapshot for USN read", *saved->second);
    return saved->second.get();
  }
  logging::info(kProgramLog, "No persisted snapshot for drive, enumerating MFT",
                {{"drive", drive}});
  auto store = enumerate_mft(drive, {});
  if (!store) return std::unexpected(store.error().chain());
  log("MFT enumerated, ready", *store);
  // The map owns the store; the returned pointer holds until the drive is erased from the map.
  return (volumes[drive] = std::make_shared<VolumeStore>(std::move(*store))).get();
}

void print_change(std::string_view kind, std::string_view path) {
  // Pads the kind to eight characters, so that the paths line up below each other.
  std::fputs(fmt::format("  {:<8} {}\n", kind, path).c_str(), stdout);
}

std::expected<UsnDeltaStats, ErrorChain> print_changes(VolumeStore& store) {
  const auto stats = apply_usn_deltas(store, {}, print_change);
  if (!stats) return std::unexpected(stats.error().chain());
  // Output is buffered, so a failed write may not show before this. Flushing also lets a reader at
  // the other end of a pipe see each batch at once.
  if (std::fflush(stdout) != 0) {
    return std::unexpected(ErrorChain("Failed to write to standard output"));
  }
  // Passes that found nothing stay out of the log, which in watch mode would otherwise grow twice
  // a second.
  if (stats->entries_read > 0) {
    logging::info(kProgramLog, "Batch processed",
                  {{"entries", stats->entries_read},
                   {"created", stats->created},
                   {"deleted", stats->deleted},
                   {"renamed", stats->renamed},
                   {"modified", stats->modified}});
  }
  return *stats;
}

/// Nothing for what is no number, or a negative one.
std::optional<std::int64_t> parse_position(std::string_view text) {
  // std::from_chars() takes a minus but no plus, so one plus is dropped: "+42" gives 42. In "+-5"
  // it stays and makes the parse fail, "-5" is refused as negative, and "12x" because the number
  // ends before the text.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  std::int64_t position;
  const char* const end = text.data() + text.size();
  const auto [last, error] = std::from_chars(text.data(), end, position);
  if (error != std::errc() || last != end || position < 0) return std::nullopt;
  return position;
}

}  // namespace

UsnReadOptions parse_usn_read_options(std::span<const std::string> arguments) {
  UsnReadOptions options;
  // The first letter counts and the rest is ignored, so "d:" means drive D.
  if (!arguments.empty() && !arguments[0].empty()) options.drive = to_capital(arguments[0][0]);
  for (std::size_t at = 1; at < arguments.size(); ++at) {
    if (arguments[at] == "--watch") {
      options.watch = true;
    } else if (arguments[at] == "--from" && at + 1 < arguments.size()) {
      // Steps over the value as well. One that can't be parsed leaves no position, and reading
      // then begins where the store stands. Unknown arguments are skipped.
      options.from_usn = parse_position(arguments[++at]);
    }
  }
  return options;
}

std::expected<void, ErrorChain> usn_read(const UsnReadOptions& options) {
  const char drive = options.drive;
  TRY(check_filesystem(drive));
  // A snapshot that can't be loaded costs time, not the command: the drive is enumerated afresh.
  auto loaded = load_snapshot();
  if (!loaded) {
    logging::warn(kProgramLog, "Failed to load snapshot cache, continuing without persisted state",
                  {{"error", Shown{loaded.error().with_causes()}}});
  }
  VolumeMap volumes = std::move(loaded).value_or(VolumeMap());
  const bool was_saved = volumes.contains(drive);
  VolumeStore* store = nullptr;
  std::uint64_t unsaved_changes = 0;
  bool is_complete = true;
  const auto start = [&]() -> std::expected<void, ErrorChain> {
    // Has to be asked before find_store(), which adds the drive to the map.
    const bool is_new = !volumes.contains(drive);
    store = TRY(find_store(volumes, drive));
    // None of a new store is on disk yet, so its records count as unsaved changes.
    unsaved_changes = is_new ? store->record_count : 0;
    // A store that leaves changes out must not be saved: nobody would miss them.
    is_complete = options.from_usn.value_or(0) <= store->next_usn;
    // Comes after the comparison, which needs the old position. With the store at 1000, a start at
    // 1500 skips entries and rules out saving, while one at 800 reads some again and doesn't.
    store->next_usn = options.from_usn.value_or(store->next_usn);
    return {};
  };

  const auto save = [&](const char* success, std::vector<logging::Field> fields,
                        const char* failure) {
    if (!is_complete || unsaved_changes < kChangesWorthSaving) return;
    if (const auto saved = persist_snapshot(volumes)) {
      logging::info(kProgramLog, success, std::move(fields));
      // Reset on success alone, so after a failure the next pass tries again.
      unsaved_changes = 0;
    } else {
      logging::warn(kProgramLog, failure,
                    {{"drive", drive}, {"error", Shown{saved.error().with_causes()}}});
    }
  };

  TRY(start());
  // A saved store gets one second chance. After the first pass the flag is false, so a reset in
  // the fresh store ends the loop instead of starting it over.
  for (bool may_be_outdated = was_saved;; may_be_outdated = false) {
    const auto stats = print_changes(*store);
    if (may_be_outdated && (!stats || stats->journal_reset)) {
      // It was saved beside another journal, and counts as none.
      volumes.erase(drive);
      // Erasing the drive has destroyed the old store; start() points to the new one before
      // anything uses it.
      TRY(start());
      continue;
    }
    if (!stats) return std::unexpected(stats.error());
    if (stats->journal_reset) {
      logging::warn(kProgramLog, "Journal was reset, exiting");
      break;
    }
    unsaved_changes += stats->changes();
    save("Persisted snapshot from usn-read",
         {{"drive", drive}, {"changes_since_save", unsaved_changes}},
         "Failed to persist snapshot from usn-read");
    if (!options.watch) break;
    std::this_thread::sleep_for(kPause);
  }
  // After a successful save the count is 0, so this writes again where the last attempt failed or
  // a reset ended the loop before one.
  save("Persisted final snapshot from usn-read", {{"drive", drive}},
       "Failed final snapshot persist from usn-read");
  return {};
}

}  // namespace hostwarden
