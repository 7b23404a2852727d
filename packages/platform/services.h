// The services of this machine: programs that run without a user. Whoever may write to the machine
// folder may change them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/error.h"

namespace platform {

/// How a service is registered; the numbers are the system's own.
struct ServiceRecord {
  std::string image_path;  // a command line
  std::string display_name = {};
  std::string description = {};
  std::uint32_t type = 0;
  std::uint32_t start = 0;
  std::uint32_t error_control = 0;
  std::string account = {};  // empty for the system's
};

/// The `start` of services that run from the start of the machine on.
constexpr std::uint32_t kAutomaticStart = 2;

/// `Stopping` lasts until the service's process has gone.
enum class ServiceState { Starting, Running, Stopping, Stopped };

struct ServiceStatus {
  ServiceState state;
  std::uint32_t exit_code;  // of a service that has stopped
};

// All of them fail with `kServiceDoesNotExist`, and with `kServiceMarkedForDelete` while a deleted
// service still runs.

/// Fails with `kServiceExists`.
Result<void> create_service(std::string_view name, const ServiceRecord& record);
Result<void> change_service(std::string_view name, const ServiceRecord& record);
Result<void> delete_service(std::string_view name);
Result<ServiceStatus> query_service(std::string_view name);
/// Starts the program and doesn't wait until it says that it runs. Fails with
/// `kServiceAlreadyRunning` as long as there is a process.
Result<void> start_service(std::string_view name);
/// Asks the service to stop and doesn't wait for it. Fails with `kServiceNotActive`.
Result<void> stop_service(std::string_view name);

/// The services that run from the start of the machine on, and those whose record can't be read:
/// who starts one learns why.
Result<std::vector<std::string>> automatic_services();

}  // namespace platform
