// What a program does that runs as a service.
#pragma once

#include "platform/event.h"

namespace platform {

class ServiceProcess {
 public:
  /// Called once, before the program starts others. Fails with `kNotStartedAsService` where the
  /// service manager didn't start it as this service.
  static Result<ServiceProcess> connect(std::string_view name);

  Result<void> report_running() const;
  Result<void> report_stopped(std::uint32_t exit_code) const;
  /// Returns when the manager asks the service to stop.
  Result<void> wait_for_stop(Patience patience = {}) const;

 private:
  ServiceProcess() = default;

  Descriptor state_;
  Descriptor control_;
};

}  // namespace platform
