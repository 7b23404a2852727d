#include "hostwarden/logging/daily_file.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <tuple>
#include <vector>

#include <fmt/format.h>

#include "log/print_error.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono;
using logging::print_error;

constexpr std::size_t kKeptFiles = 7;
/// Every user can make the service log something, but not until the disk is full.
constexpr off_t kLongestFile = 256 << 20;

std::string file_name(sys_days day) {
  const year_month_day date(day);
  return fmt::format("hostwarden.{:04}-{:02}-{:02}.log", int(date.year()), unsigned(date.month()),
                     unsigned(date.day()));
}

struct OldFile {
  std::int64_t seconds;
  std::uint32_t nanoseconds;
  fs::path path;

  auto operator<=>(const OldFile&) const = default;
};

/// With the time of its creation, or of its last change where the file system doesn't know that.
OldFile describe(const fs::path& path) {
  struct statx status = {};
  statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &status);
  const auto& time = status.stx_mask & STATX_BTIME ? status.stx_btime : status.stx_mtime;
  return {time.tv_sec, time.tv_nsec, path};
}

/// Deletes the oldest files, so that there is room for the one with this name.
void prune(const fs::path& folder, const std::string& current) {
  std::vector<OldFile> files;
  std::error_code error;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
    const std::string name = entry.path().filename();
    std::error_code ignored;  // it has gone meanwhile
    if (name.starts_with("hostwarden") && name.ends_with("log") && name != current &&
        entry.is_regular_file(ignored)) {
      files.push_back(describe(entry.path()));
    }
  }
  if (error) print_error("Error reading the log directory/files: {}", error.message());
  if (files.size() < kKeptFiles) return;

  std::ranges::sort(files);
  files.resize(files.size() - (kKeptFiles - 1));
  for (const OldFile& file : files) {
    if (fs::remove(file.path, error); error) {
      print_error("Failed to remove old log file {}: {}", file.path.native(), error.message());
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
  platform::Descriptor file(
      ::open((folder_ / name).c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0644));
  if (!file) return platform::last_failure();
  file_ = std::move(file);
  return {};
}

void DailyFile::write(std::string_view line) {
  if (system_clock::now() >= day_ + days(1)) {
    if (const auto begun = begin_day(); !begun) {
      print_error("Couldn't create writer for logs: {}", with_os_error(begun.error()));
    }
  }
  struct stat status;
  if (fstat(file_.number(), &status) == 0 && status.st_size >= kLongestFile) return;
  if (::write(file_.number(), line.data(), line.size()) < 0) {
    print_error("Couldn't write to the log: {}", with_os_error(platform::last_error()));
  }
}

}  // namespace hostwarden
