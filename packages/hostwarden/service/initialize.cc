#include "hostwarden/service/initialize.h"

#include <cstdlib>
#include <thread>

#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/service/package_watcher.h"
#include "hostwarden/service/registration.h"
#include "platform/lock.h"
#include "platform/machine_folder.h"
#include "platform/own_program.h"
#include "platform/pending_deletions.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using logging::Shown;
using platform::ServiceState;

constexpr int kReplaceAttempts = 5;

std::unexpected<ServiceError> fs_failure(const ServiceError& cause) {
  return std::unexpected(ServiceError(kFs, cause));
}

/// Returns when no process of the service is left, also where somebody starts it meanwhile.
ServiceResult<void> stop_installed_service() {
  const auto deadline = std::chrono::steady_clock::now() + kStopTime;
  while (true) {
    const auto status = platform::query_service(kServiceName);
    const auto code = status ? 0 : status.error().code;
    if (code == platform::kServiceDoesNotExist) return {};
    // A deleted service that still stops is waited for, too.
    if (code != 0 && code != platform::kServiceMarkedForDelete) {
      return manager_failure(status.error());
    }
    if (status && status->state == ServiceState::Stopped) return {};
    if (status && status->state != ServiceState::Stopping) TRY(stop_service());
    if (std::chrono::steady_clock::now() >= deadline) {
      return fs_failure(ServiceError("Service did not stop before installation"));
    }
    std::this_thread::sleep_for(100ms);
  }
}

/// The folder that holds the installed program. A link in its place could lead anywhere.
ServiceResult<void> make_folder(const fs::path& folder) {
  logging::info(kServiceLog, "Creating target directory", {{"target_dir", Shown{folder}}});
  std::error_code error;
  if (fs::is_symlink(folder, error)) {
    return fs_failure(ServiceError("Service installation directory is a reparse point"));
  }
  fs::create_directories(folder, error);
  if (error) return fs_failure(platform::error_from(error.value()));
  return {};
}

/// At any moment either the old program is there or the new one.
ServiceResult<void> replace_program(const fs::path& program, const fs::path& copy) {
  std::error_code error;
  for (int attempt = 1; attempt <= kReplaceAttempts; ++attempt) {
    fs::rename(copy, program, error);
    if (!error) return {};
    std::this_thread::sleep_for(attempt * 150ms);
  }
  const ServiceError reason(platform::error_from(error.value()));
  logging::error(kServiceLog, "failed to remove service executable", {reason.field()});
  return fs_failure(reason);
}

/// Its files stay.
void remove_legacy_service() {
  const auto ignore = [](const char* message, const platform::Error& error) {
    logging::debug(kServiceLog, message, {ServiceError(kWinapi, error).field()});
  };
  const auto status = platform::query_service(kLegacyService);
  if (!status) {
    if (status.error().code != platform::kServiceDoesNotExist) {
      ignore("Opening legacy service for cleanup failed (ignored)", status.error());
    }
    return;
  }
  if (status->state != ServiceState::Stopped) {
    if (const auto stopped = platform::stop_service(kLegacyService); !stopped) {
      ignore("Stopping legacy service failed (ignored)", stopped.error());
    }
  }
  if (const auto deleted = platform::delete_service(kLegacyService); !deleted) {
    return ignore("Deleting legacy service failed (ignored)", deleted.error());
  }
  logging::info(kServiceLog, fmt::format("Removed legacy {} service", kLegacyService));
}

/// Replaces what is installed by this program, unless it is that itself. The old service stops when
/// the copy is complete.
ServiceResult<void> install(const fs::path& program, const fs::path& copy) {
  const auto running = platform::own_program();
  if (!running) return fs_failure(running.error());
  const bool is_installed = *running == program;
  if (!is_installed) {
    const auto copied = platform::copy_own_program(copy);
    if (!copied) return fs_failure(copied.error());
  }
  // The application may have been removed, and come back before the machine started again.
  for (const fs::path& path : {program, program.parent_path()}) {
    const auto kept = platform::keep_at_next_start(path);
    if (!kept) return fs_failure(kept.error());
  }
  TRY(stop_installed_service());
  if (!is_installed) {
    TRY(replace_program(program, copy));
    TRY(stop_installed_service());  // somebody may have started the old program just before
  }
  remove_legacy_service();
  logging::info(kServiceLog, "Installing service", {{"target_exe", Shown{program}}});
  const auto installed = install_service(program);
  if (!installed) return std::unexpected(ServiceError(kInstall, installed.error()));
  return {};
}

}  // namespace

ServiceResult<void> initialize_service() {
  const auto programs = platform::machine_folder("ProgramFiles");
  if (!programs) return fs_failure(programs.error());
  const fs::path folder = *programs / kServiceFolder;
  const fs::path program = folder / "Kestrix.Hostwarden.exe";
  const fs::path copy = program.native() + ".new";
  const auto now = std::chrono::system_clock::now().time_since_epoch().count();
  setenv(kUnwatchedSince, fmt::to_string(now).c_str(), 0);  // unless the old service knows better
  // Of two installations at the same time the second finds what the first has finished.
  const auto lock = platform::lock_folder(*programs);
  if (!lock) return fs_failure(lock.error());

  TRY(make_folder(folder));
  const auto installed = install(program, copy);
  if (!installed) {
    // Updates come while nobody looks at standard error.
    logging::error(kServiceLog, "Failed to initialize service", {installed.error().field()});
    std::error_code ignored;
    fs::remove(copy, ignored);
    fs::remove(folder, ignored);  // if nothing else is in it
    (void)start_service();        // where there is one, it goes on
    return installed;
  }
  logging::info(kServiceLog, "Starting service");
  return start_service();
}

}  // namespace hostwarden
