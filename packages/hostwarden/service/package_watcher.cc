#include "hostwarden/service/package_watcher.h"

#include <algorithm>
#include <cstdlib>

#include "hostwarden/logging/targets.h"
#include "hostwarden/service/registration.h"
#include "hostwarden/trust/package_family.h"
#include "hostwarden/trust/signer.h"
#include "platform/child.h"
#include "platform/files.h"
#include "platform/folder_watch.h"
#include "platform/own_program.h"
#include "platform/packages.h"
#include "platform/pending_deletions.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using logging::Level;
using logging::Shown;
using std::chrono::milliseconds;

constexpr int kAttempts = 64;

logging::Field field(const platform::Error& error) { return ServiceError(error).field(); }

milliseconds delay_after(int attempt) {
  return milliseconds(std::min(100 << std::min(attempt, 5), 2000));
}

std::int64_t arrival_of(const fs::path& package) {
  return platform::creation_time(package).time_since_epoch().count();
}

/// Whether the program of a new package was there, the maker's, and could be started.
bool start_initialize(const fs::path& program, const fs::path& package, int attempt,
                      const platform::Event& stop) {
  std::error_code error;
  if (!fs::exists(program, error)) return false;
  const auto verified = VerifiedFile::open(program, &stop);
  if (!verified) {
    logging::debug(kServiceLog, "Kestrix.Hostwarden.exe is not yet a verified Kestrix image",
                   {{"exe", program}, {"attempt", attempt}, {"reason", verified.error()}});
    return false;
  }
  logging::info(kServiceLog, "Launching Kestrix hostwarden initialize after package creation",
                {{"exe", program}, {"package_folder", package}, {"attempt", attempt}});
  const auto environment =
      platform::environment_with({fmt::format("{}={}", kUnwatchedSince, arrival_of(package))});
  const auto started = platform::Child::start({.program = program,
                                               .image = &verified->file(),
                                               .arguments = {"initialize"},
                                               .environment = environment});
  if (!started) {
    logging::warn(kServiceLog, "Failed to spawn hostwarden initialize",
                  {field(started.error()), {"exe", program}, {"attempt", attempt}});
  }
  return started.has_value();
}

/// The package's files may still be on their way, unless it has gone again.
void launch_initialize_from_package(const fs::path& package, const platform::Event& stop) {
  const fs::path program = package / "Kestrix" / "Kestrix.Hostwarden.exe";
  std::error_code error;
  for (int attempt = 0; !start_initialize(program, package, attempt, stop); ++attempt) {
    if (!fs::exists(package, error)) return;
    if (attempt == kAttempts - 1) {
      logging::warn(kServiceLog,
                    "Expected Kestrix.Hostwarden.exe not found, not accessible, or not signed by "
                    "Kestrix after all retries",
                    {{"exe", program}});
      return;
    }
    const milliseconds delay = delay_after(attempt);
    logging::debug(kServiceLog, "Retrying Kestrix.Hostwarden.exe availability",
                   {{"exe", program}, {"attempt", attempt}, {"delay_ms", delay.count()}});
    if (!platform::sleep_unless(stop, delay)) return;
  }
}

/// The launcher's packages that arrived while nobody watched, in this order.
std::vector<fs::path> missed_packages(const fs::path& folder) {
  const char* const since = std::getenv(kUnwatchedSince);
  if (!since) return {};
  std::vector<fs::path> packages = platform::entries_of(folder).value_or(platform::Paths());
  std::erase_if(packages, [end = std::atoll(since)](const fs::path& package) {
    return !is_launcher_package(package.filename().native()) || arrival_of(package) <= end;
  });
  std::ranges::stable_sort(packages, {}, arrival_of);
  return packages;
}

/// Fails where the folder can't be read to its end.
platform::Result<bool> any_package_left(const fs::path& folder) {
  for (const fs::path& entry : TRY(platform::entries_of(folder))) {
    std::error_code ignored;  // it has gone meanwhile
    if (is_launcher_package(entry.filename().native()) &&
        fs::is_directory(fs::symlink_status(entry, ignored))) {
      return true;
    }
  }
  return false;
}

void schedule_deletion(const fs::path& path, const char* field_name, Level failure_level,
                       const char* success, const char* failure) {
  const auto scheduled = platform::delete_at_next_start(path);
  if (scheduled) return logging::info(kServiceLog, success, {{field_name, path}});
  logging::write(
      {failure_level, kServiceLog, failure, {{field_name, path}, field(scheduled.error())}});
}

void schedule_self_deletion() {
  const auto program = platform::own_program();
  if (!program) {
    return logging::warn(kServiceLog, "Failed to schedule deletion", {field(program.error())});
  }
  schedule_deletion(*program, "exe", Level::Warn, "Scheduled exe for deletion on reboot",
                    "Failed to schedule exe deletion");
  schedule_deletion(program->parent_path(), "dir", Level::Debug,
                    "Scheduled install directory for deletion on reboot",
                    "Could not schedule directory deletion (may not be empty)");
}

/// Every step is taken, whatever became of those before.
void handle_package_removed(const fs::path& package) {
  const auto any_left = any_package_left(package.parent_path());
  if (!any_left) {
    return logging::debug(kServiceLog, "Failed to read WindowsApps directory",
                          {field(any_left.error())});
  }
  if (*any_left) return;
  logging::info(kServiceLog,
                "Last Kestrix package folder removed; uninstalling service and scheduling deletion",
                {{"deleted_folder", package}});
  if (const auto uninstalled = uninstall_service(); !uninstalled) {
    logging::warn(kServiceLog, "Service uninstall failed", {uninstalled.error().field()});
  }
  schedule_self_deletion();
  if (const auto stopped = stop_service(); !stopped) {
    logging::debug(kServiceLog, "Stop after uninstall (ignored)", {stopped.error().field()});
  }
}

}  // namespace

void watch_packages(platform::Event& stop) {
  const fs::path folder = platform::packages_folder();
  std::error_code error;
  if (!fs::exists(folder, error)) return;
  auto watch = platform::FolderWatch::open(folder);
  if (!watch) {
    return logging::debug(kServiceLog, "WindowsApps watcher setup failed", {field(watch.error())});
  }
  logging::info(kServiceLog,
                "Watching WindowsApps for top-level folder create/delete (no file logging)",
                {{"root", folder}});
  for (const fs::path& package : missed_packages(folder)) {
    launch_initialize_from_package(package, stop);
  }
  while (const auto change = watch->next({.stop = &stop})) {
    const bool is_new = change->kind == platform::FolderChange::Created;
    logging::debug(kServiceLog, "WindowsApps event",
                   {{"event", Shown{is_new ? "CREATE" : "DELETE"}}});
    if (!is_launcher_package(change->name)) continue;
    if (is_new) {
      launch_initialize_from_package(folder / change->name, stop);
    } else {
      handle_package_removed(folder / change->name);
    }
  }
  // Without the folder the application can't come back.
  stop.set();
}

}  // namespace hostwarden
