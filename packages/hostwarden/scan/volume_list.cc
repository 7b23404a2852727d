#include "hostwarden/scan/volume_list.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "hostwarden/logging/targets.h"
#include "hostwarden/scan/entry_filter.h"
#include "hostwarden/scan/path_text.h"
#include "log/event.h"

namespace hostwarden {
namespace {

/// Messages that are sent together take a third less time.
constexpr std::size_t kBundle = 64;

IgnoreIndex read_ignore_files(const VolumeStore& store, const std::stop_token& stop) {
  // By name, since the table's order changes whenever somebody saves such a file.
  std::map<const std::string_view*, std::vector<std::uint64_t>> files;
  for (std::uint64_t record = 0; record < store.entries.size(); ++record) {
    const MftEntry* const entry = store.find(record);
    if (!entry || entry->is_directory()) continue;
    const auto* const name = std::ranges::find(kIgnoreFiles, store.name(*entry));
    if (name != std::end(kIgnoreFiles)) files[name].push_back(record);
  }
  IgnoreIndex index;
  for (const std::uint64_t record : files | std::views::values | std::views::join) {
    if (stop.stop_requested()) break;
    const std::string path = store.path(record);
    if (!path.empty()) index.read(without_device_prefix(path));
  }
  logging::debug(kScannerLog, "Collected ignore rules", {{"rules", index.size()}});
  return index;
}

}  // namespace

void list_volume(const VolumeStore& store, const Config& config, bool is_new, Recipient& client) {
  const bool reads_ignore_files = is_new && config.respect_ignore_files;
  EntryFilter filter(
      config, reads_ignore_files ? read_ignore_files(store, client.stopped()) : IgnoreIndex());
  std::vector<std::string> messages;
  std::size_t skipped = 0;
  const auto send = [&] {
    client.write(messages);
    messages.clear();
  };
  list_files(store, client.stopped(), [&](const ListedFile& file) {
    if (const auto reason = filter.exclude(file)) {
      if (!is_new) return;
      logging::debug(kScannerLog, "Excluded file",
                     {{"path", file.path}, {"reason", logging::Shown(std::string(name(*reason)))}});
    } else if (auto message = encode_message(Entry{{file.name, file.path, file.is_directory}})) {
      messages.push_back(*std::move(message));
      if (messages.size() == kBundle) send();
    } else if (++skipped == 1) {  // anybody can make a million of them
      logging::warn(kScannerLog, "Skipped file",
                    {{"path", file.path}, {"error", logging::Shown(message.error())}});
    }
  });
  send();
  if (skipped > 1) logging::warn(kScannerLog, "Skipped more files", {{"files", skipped - 1}});
}

}  // namespace hostwarden
