// What the service manager and a service's process know of each other. The manager opens the file
// that holds the state and locks it, and hands it on with the lock: whoever has the file open is
// the service, and when the last has gone it has stopped, however that came.
#pragma once

#include <filesystem>

#include "platform/descriptor.h"
#include "platform/services.h"

namespace platform {

/// Tells a program which service it is.
constexpr const char* kServiceVariable = "KESTRIX_SERVICE";

/// What the program has open behind its three standard descriptors.
enum ServiceDescriptor { kServiceState = 3, kServiceControl = 4 };

/// The content of the file. The service writes what it reports, the manager the rest.
struct StoredState {
  ServiceStatus reported = {ServiceState::Starting, 0};
  bool stop_requested = false;
};

/// Asked through another opening of the file than the service's own.
Result<ServiceStatus> read_state(const Descriptor& file);
/// The locked file for a service that is about to start.
Result<Descriptor> create_state(const std::filesystem::path& path);
Result<void> write_report(const Descriptor& file, ServiceStatus status);
Result<void> write_stop_request(const Descriptor& file);

}  // namespace platform
