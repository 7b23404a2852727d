#include "hostwarden/service/registration.h"

#include <thread>

#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "platform/command_line.h"

namespace hostwarden {
namespace {

using namespace std::chrono_literals;
using platform::ServiceState;

constexpr std::uint32_t kOwnProcess = 0x10;
constexpr std::uint32_t kNormalErrorControl = 1;

/// Starts the service, which counts as done where it runs already.
platform::Result<void> start_or_wait() {
  const auto deadline = std::chrono::steady_clock::now() + kStopTime;
  while (true) {
    const auto started = platform::start_service(kServiceName);
    if (started || started.error().code != platform::kServiceAlreadyRunning) return started;
    // One that is stopping doesn't count.
    const auto state = TRY(platform::query_service(kServiceName)).state;
    if (state == ServiceState::Starting || state == ServiceState::Running) return {};
    if (std::chrono::steady_clock::now() >= deadline) return started;
    std::this_thread::sleep_for(100ms);
  }
}

}  // namespace

ServiceResult<void> install_service(const std::filesystem::path& program) {
  const platform::ServiceRecord record = {
      .image_path = platform::quote_argument(program.native()),
      .display_name = std::string(kServiceTitle),
      .description =
          "Launches Kestrix helper processes with the privileges they require (file indexing, "
          "accessibility).",
      .type = kOwnProcess,
      .start = platform::kAutomaticStart,
      .error_control = kNormalErrorControl,
  };
  auto registered = platform::create_service(kServiceName, record);
  if (!registered && registered.error().code == platform::kServiceExists) {
    registered = platform::change_service(kServiceName, record);
  } else if (!registered) {
    logging::error("hostwarden::service::install", "failed to install service",
                   {ServiceError(kWinapi, registered.error()).field()});
  }
  if (registered) return {};
  return std::unexpected(ServiceError(kCreateService, {kWinapi, registered.error()}));
}

ServiceResult<void> uninstall_service() {
  constexpr const char* kUninstall = "hostwarden::service::uninstall";
  const auto tell = [](const char* what) { return fmt::format("{} {}", kServiceName, what); };
  const auto status = platform::query_service(kServiceName);
  if (!status && status.error().code == platform::kServiceDoesNotExist) {
    logging::error(kUninstall, tell("does not exist."));
    return {};
  }
  if (!status) {
    logging::error(kUninstall, "failed to uninstall service",
                   {ServiceError(kWinapi, status.error()).field()});
    return manager_failure(status.error());
  }
  if (status->state != ServiceState::Stopping) TRY(stop_service());
  if (const auto deleted = platform::delete_service(kServiceName); !deleted) {
    return manager_failure(deleted.error());
  }
  // The registration goes with the service's process.
  const auto left = platform::query_service(kServiceName);
  const bool is_gone = !left && left.error().code == platform::kServiceDoesNotExist;
  logging::info(kUninstall, tell(is_gone ? "is deleted." : "is marked for deletion."));
  return {};
}

ServiceResult<void> start_service() {
  if (const auto status = platform::query_service(kServiceName); !status) {
    return manager_failure(status.error());
  }
  const auto started = start_or_wait();
  if (started) return {};
  const ServiceError error(kWinapi, started.error());
  logging::error(kServiceLog, "failed to start service", {error.field()});
  return std::unexpected(ServiceError(kWindowsService, error));
}

ServiceResult<void> stop_service() {
  const auto stopped = platform::stop_service(kServiceName);
  if (stopped || stopped.error().code == platform::kServiceNotActive) return {};
  return manager_failure(stopped.error());
}

ServiceResult<ServiceState> query_service_state() {
  const auto status = platform::query_service(kServiceName);
  if (!status) return manager_failure(status.error());
  return status->state;
}

}  // namespace hostwarden
