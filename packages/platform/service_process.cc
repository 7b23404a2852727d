#include "platform/service_process.h"

#include <fcntl.h>
#include <poll.h>

#include <cstdlib>

#include "platform/service_state.h"

namespace platform {

Result<ServiceProcess> ServiceProcess::connect(std::string_view name) {
  const char* const started_as = std::getenv(kServiceVariable);
  if (!started_as || started_as != name) return failure(kNotStartedAsService);
  // A program that the service starts must not pass for the service.
  unsetenv(kServiceVariable);
  for (const int descriptor : {kServiceState, kServiceControl}) {
    if (fcntl(descriptor, F_SETFD, FD_CLOEXEC) != 0) return failure(kNotStartedAsService);
  }
  ServiceProcess process;
  process.state_ = Descriptor(kServiceState);
  process.control_ = Descriptor(kServiceControl);
  return process;
}

Result<void> ServiceProcess::report_running() const {
  return write_report(state_, {ServiceState::Running, 0});
}

Result<void> ServiceProcess::report_stopped(std::uint32_t exit_code) const {
  return write_report(state_, {ServiceState::Stopped, exit_code});
}

Result<void> ServiceProcess::wait_for_stop(Patience patience) const {
  return wait_for(control_.number(), POLLIN, patience);
}

}  // namespace platform
