// The program as a service of this machine, and the commands that an administrator gives it.
#pragma once

#include <chrono>
#include <filesystem>

#include "hostwarden/service/error.h"
#include "platform/services.h"

namespace hostwarden {

/// How long commands wait for a service that stops.
constexpr std::chrono::seconds kStopTime{15};

/// Registers the program, or brings the registration up to date.
ServiceResult<void> install_service(const std::filesystem::path& program);
/// Stops the service and deletes the registration, not the program. A service that doesn't exist is
/// fine.
ServiceResult<void> uninstall_service();
/// Doesn't wait until the service runs, but for one that is still stopping.
ServiceResult<void> start_service();
/// Doesn't wait until the service has stopped.
ServiceResult<void> stop_service();
ServiceResult<platform::ServiceState> query_service_state();

}  // namespace hostwarden
