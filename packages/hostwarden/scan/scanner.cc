#include "hostwarden/scan/scanner.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "archive/decode.h"
#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/usn_deltas.h"
#include "hostwarden/logging/rate_limit.h"
#include "hostwarden/logging/span.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/scan/search_paths.h"
#include "hostwarden/scan/volume_list.h"

namespace hostwarden {
namespace {

constexpr std::chrono::seconds kTimeToAsk{10};

/// Calls `work` for each item, on up to `parallelism` threads.
template <class T, class Work>
void for_each_side_by_side(std::vector<T>& items, std::size_t parallelism, const Work& work) {
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> threads(std::min(items.size(), std::max<std::size_t>(parallelism, 1)));
  for (std::jthread& thread : threads) {
    thread = std::jthread([&] {
      for (std::size_t i; (i = next++) < items.size();) work(items[i]);
    });
  }
}

const Config& config_of(const ScanRequest& request) {
  return std::visit([](const auto& kind) -> const Config& { return kind.config; }, request);
}

/// Each thread that works for a request is in such a span.
Span span_of(const ScanRequest& request) {
  const char* const name = std::holds_alternative<Scan>(request) ? "scan" : "delta_scan";
  return Span({logging::Level::Debug,
               kScannerLog,
               name,
               {{"config", logging::Shown(config_of(request).debug_text())}}});
}

}  // namespace

void Scanner::serve(platform::MessagePipe pipe) {
  const auto message = pipe.read(kLongestScanMessage, {.time = kTimeToAsk});
  const auto request = message ? archive::decode<ScanRequest>(*message) : std::nullopt;
  if (!request) return;

  auto client = std::make_shared<ScanClient>(std::move(pipe));
  if (!is_next(client)) {
    if (static RateLimit limit; limit.passes()) {
      logging::warn(kScannerLog, "Scan already in progress, rejecting concurrent request");
    }
    return client->end();
  }
  const std::lock_guard keeping(keeping_);
  if (!client->is_waiting()) return;
  const Span span = span_of(*request);
  const FoundVolumes volumes = scan(*request, *client);
  const std::stop_token stop = client->stopped();
  const bool is_complete =
      std::ranges::find(volumes, nullptr, &FoundVolume::store) == volumes.end();
  if (is_complete && !stop.stop_requested()) client->end();
  client.reset();
  if (!stop.stop_requested()) save(volumes);
}

bool Scanner::is_next(const std::shared_ptr<ScanClient>& client) {
  const std::lock_guard lock(mutex_);
  const auto other = client_.lock();
  if (other && other->is_waiting()) return false;
  client_ = client;
  return true;
}

bool Scanner::is_scanning() {
  const std::lock_guard lock(mutex_);
  return !client_.expired();
}

Scanner::FoundVolumes Scanner::scan(const ScanRequest& request, ScanClient& client) {
  const bool only_changes = std::holds_alternative<Refresh>(request);
  Config config = config_of(request);
  config.search_paths = plain_paths(config.search_paths);
  config.blocked_search_paths = plain_paths(config.blocked_search_paths);

  FoundVolumes volumes;
  for (const char drive : ntfs_volumes(config.search_paths)) volumes.push_back({drive});
  if (only_changes) load_ntfs_snapshot(kept_);
  const auto list = [&](FoundVolume& volume) {
    const Span span = span_of(request);
    if (client.stopped().stop_requested()) return;
    if (only_changes) {
      refresh(volume, client.stopped());
    } else {
      read(volume, client);
    }
    if (volume.store) list_volume(*volume.store, config, !only_changes, client);
  };
  for_each_side_by_side(volumes, only_changes ? 1 : config.volume_parallelism, list);
  return volumes;
}

void Scanner::FoundVolume::take(VolumeStore fresh) {
  changes = fresh.record_count;
  store = std::make_shared<VolumeStore>(std::move(fresh));
}

void Scanner::read(FoundVolume& volume, ScanClient& client) {
  auto store = enumerate_mft(volume.drive, client.stopped());
  if (store) return volume.take(*std::move(store));
  if (store.error().kind == VolumeError::Cancelled) return;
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
  volume.take(*std::move(store));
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
