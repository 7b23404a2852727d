#include "hostwarden/logging/daily_file.h"

#include <algorithm>
#include <vector>

#include <fmt/format.h>

#include "log/print_error.h"
#include "platform/files.h"
#include "platform/new_files.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono;
using logging::print_error;

constexpr std::size_t kKeptFiles = 7;
/// Every user can make the service log something, but not until the disk is full.
constexpr std::uint64_t kLongestFile = 256 << 20;

std::string file_name(sys_days day) {
  const year_month_day date(day);
  return fmt::format("hostwarden.{:04}-{:02}-{:02}.log", int(date.year()), unsigned(date.month()),
                     unsigned(date.day()));
}

/// Deletes the oldest files, so that there is room for the one with this name.
void prune(const fs::path& folder, const std::string& current) {
  std::vector<std::pair<system_clock::time_point, fs::path>> files;
  std::error_code error;
  const auto entries = platform::entries_of(folder);
  if (!entries) {
    print_error("Error reading the log directory/files: {}", with_os_error(entries.error()));
    return;
  }
  for (const fs::path& entry : *entries) {
    const std::string name = entry.filename();
    if (name.starts_with("hostwarden") && name.ends_with("log") && name != current &&
        fs::is_regular_file(entry, error)) {
      files.emplace_back(platform::creation_time(entry), entry);
    }
  }
  if (files.size() < kKeptFiles) return;

  std::ranges::sort(files);
  files.resize(files.size() - (kKeptFiles - 1));
  for (const auto& [time, file] : files) {
    if (fs::remove(file, error); error) {
      print_error("Failed to remove old log file {}: {}", file.native(), error.message());
    }
  }
}

}  // namespace

platform::Result<DailyFile> DailyFile::open(fs::path folder) {
  DailyFile result(std::move(folder));
  TRY(result.begin_day());
  return result;
}

platform::Result<void> DailyFile::begin_day() {
  day_ = floor<days>(system_clock::now());
  const std::string name = file_name(day_);
  prune(folder_, name);
  file_ = TRY(platform::open_to_append(folder_ / name));
  return {};
}

void DailyFile::write(std::string_view line) {
  if (system_clock::now() >= day_ + days(1)) {
    if (const auto begun = begin_day(); !begun) {
      print_error("Couldn't create writer for logs: {}", with_os_error(begun.error()));
    }
  }
  if (file_size(file_) >= kLongestFile) return;
  if (const auto written = write_all(file_, line); !written) {
    print_error("Couldn't write to the log: {}", with_os_error(written.error()));
  }
}

}  // namespace hostwarden
