#include "hostwarden/scan/scanner.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "archive/decode.h"
#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/usn_deltas.h"
#include "hostwarden/scan/entry_filter.h"
#include "hostwarden/scan/path_text.h"
#include "hostwarden/scan/search_paths.h"
#include "log/event.h"

namespace hostwarden {
namespace {

constexpr std::chrono::seconds kTimeToAsk{10};

/// Calls `work` with 0 to `count` - 1 on up to `parallelism` threads.
void run_side_by_side(std::size_t count, std::size_t parallelism,
                      const std::function<void(std::size_t)>& work) {
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> threads(std::min(count, std::max<std::size_t>(parallelism, 1)));
  for (std::jthread& thread : threads) {
    thread = std::jthread([&] {
      for (std::size_t i; (i = next++) < count;) work(i);
    });
  }
}

IgnoreIndex read_ignore_files(const VolumeStore& store) {
  IgnoreIndex index;
  for (std::uint64_t record = 0; record < store.entries.size(); ++record) {
    const MftEntry& entry = store.entries[record];
    if (entry.is_empty() || entry.is_directory() || !is_ignore_file(store.name(entry))) continue;
    const std::string path = store.path(record);
    if (!path.empty()) index.read(without_device_prefix(path));
  }
  logging::debug(kScannerLog, "Collected ignore rules", {{"rules", index.size()}});
  return index;
}

/// Only where a volume was read anew do its ignore files count, and does the log tell what they and
/// the client's wishes left out.
void tell_files(const VolumeStore& store, const Config& config, bool only_changes,
                ScanClient& client) {
  const bool with_ignore_files = config.respect_ignore_files && !only_changes;
  const EntryFilter filter(config, with_ignore_files ? read_ignore_files(store) : IgnoreIndex());
  list_files(store, client.stopped(), [&](const ListedFile& file) {
    const auto reason = filter.exclude(file);
    if (!reason) {
      client.tell({.name = file.name, .path = file.path, .is_dir = file.is_directory});
    } else if (!only_changes) {
      logging::debug(kScannerLog, "Excluded file",
                     {{"path", file.path}, {"reason", logging::Shown(std::string(name(*reason)))}});
    }
  });
}

}  // namespace

void Scanner::serve(platform::MessagePipe pipe) {
  const auto message = pipe.read(kLongestScanMessage, {.time = kTimeToAsk});
  const auto request = message ? archive::decode<ScanRequest>(*message) : std::nullopt;
  if (!request) return;

  ScanClient client(std::move(pipe));
  std::unique_lock scanning(scanning_, std::try_to_lock);
  if (!scanning) {
    logging::warn(kScannerLog, "Scan already in progress, rejecting concurrent request");
    return client.end();
  }
  const std::lock_guard keeping(keeping_);
  const FoundVolumes volumes = scan(*request, std::move(client));
  scanning.unlock();
  save(volumes);
}

bool Scanner::is_scanning() { return !std::unique_lock(scanning_, std::try_to_lock); }

Scanner::FoundVolumes Scanner::scan(const ScanRequest& request, ScanClient client) {
  const bool only_changes = std::holds_alternative<Refresh>(request);
  Config config = std::visit([](const auto& kind) { return kind.config; }, request);
  config.search_paths = plain_paths(config.search_paths);
  config.blocked_search_paths = plain_paths(config.blocked_search_paths);

  FoundVolumes volumes;
  for (const char drive : ntfs_volumes(config.search_paths)) volumes.push_back({drive});
  if (only_changes) load_ntfs_snapshot(kept_);
  const std::stop_token stop = client.stopped();
  run_side_by_side(volumes.size(), only_changes ? 1 : config.volume_parallelism,
                   [&](std::size_t i) {
                     FoundVolume& volume = volumes[i];
                     if (stop.stop_requested()) return;
                     if (only_changes) {
                       refresh(volume, stop);
                     } else {
                       read(volume, client);
                     }
                     if (volume.store) tell_files(*volume.store, config, only_changes, client);
                   });

  const bool is_complete =
      std::ranges::find(volumes, nullptr, &FoundVolume::store) == volumes.end();
  if (is_complete && !stop.stop_requested()) client.end();
  return stop.stop_requested() ? FoundVolumes() : volumes;
}

void Scanner::read(FoundVolume& volume, ScanClient& client) {
  auto store = enumerate_mft(volume.drive, client.stopped());
  if (store) {
    volume.changes = store->record_count;
    volume.store = std::make_shared<VolumeStore>(*std::move(store));
    return;
  }
  logging::debug(kScannerLog, "Volume scan error",
                 {{"error", logging::Shown(store.error().debug_text())},
                  {"volume", device_path(volume.drive)}});
  client.stop();
}

void Scanner::refresh(FoundVolume& volume, const std::stop_token& stop) {
  const char drive = volume.drive;
  if (const auto known = kept_.volumes.find(drive); known != kept_.volumes.end()) {
    const auto pass = apply_usn_deltas(*known->second, stop);
    if (pass && !pass->journal_reset) {
      logging::info(kScannerLog, "Delta applied, streaming all entries",
                    {{"drive", drive},
                     {"entries_read", pass->entries_read},
                     {"created", pass->created},
                     {"deleted", pass->deleted},
                     {"renamed", pass->renamed}});
      volume.store = known->second;
      volume.changes = pass->changes();
      return;
    }
    if (pass) {
      logging::warn(kScannerLog, "Journal reset, doing full rescan", {{"drive", drive}});
    } else {
      logging::warn(kScannerLog, "Delta failed, doing full rescan",
                    {{"drive", drive}, {"error", logging::Shown(pass.error().debug_text())}});
    }
    kept_.volumes.erase(known);
  }

  auto store = enumerate_mft(drive, stop);
  if (!store) {
    logging::error(kScannerLog, "Full scan failed",
                   {{"drive", drive}, {"error", logging::Shown(store.error().debug_text())}});
    return;
  }
  volume.changes = store->record_count;
  volume.store = std::make_shared<VolumeStore>(*std::move(store));
  kept_.volumes[drive] = volume.store;
}

void Scanner::save(const FoundVolumes& volumes) {
  std::uint64_t changes = 0;
  for (const FoundVolume& volume : volumes) changes += volume.changes;
  kept_.pending_changes += changes;
  if (changes == 0 || kept_.pending_changes < kChangesWorthSaving) return;

  load_ntfs_snapshot(kept_);
  VolumeMap all = kept_.volumes;
  for (const FoundVolume& volume : volumes) {
    if (volume.store) all[volume.drive] = volume.store;
  }
  persist_ntfs_snapshot(kept_, all);
}

}  // namespace hostwarden
