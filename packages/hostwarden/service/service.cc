/*
 * Connects the process to the service manager and runs two tasks on threads of their own, the
 * package watcher and the control server, until the manager asks for the end. Both tasks and the
 * wait share one stop event. The result becomes the exit code that the manager gets; failures
 * after the connection are logged, not returned.
 */
#include "hostwarden/service/service.h"

#include <thread>
#include <vector>

#include "hostwarden/control/server.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/service/package_watcher.h"
#include "platform/service_process.h"

namespace hostwarden {
namespace {

/// Ends the tasks of the service, however that comes.
struct StopAtEnd {
  platform::Event& stop;
  ~StopAtEnd() { stop.set(); }
};

/// Returns when the tasks have ended: a clean-up after the last package is finished first.
platform::Result<void> serve(const platform::ServiceProcess& process) {
  platform::Event stop;
  std::vector<std::jthread> tasks;
  // Stands after the threads, so it is destroyed first: the event is set before the threads are
  // joined, which would otherwise wait for tasks that nobody has stopped.
  const StopAtEnd end{stop};
  tasks.emplace_back([&] { watch_packages(stop); });
  tasks.emplace_back([&] { run_control_server(stop); });
  TRY(process.report_running());
  const auto asked = process.wait_for_stop({.stop = &stop});
  // An aborted wait counts as a normal end and gives exit code 0.
  if (!asked && asked.error().code != platform::kAborted) return asked;
  return {};
}

platform::Result<void> serve_or_say_why_not(const platform::ServiceProcess& process) {
  try {
    return serve(process);
  } catch (const std::system_error& error) {  // no threads or descriptors left
    return platform::Failure(platform::error_from(error.code().value()));
  }
}

}  // namespace

ServiceResult<void> run_service() {
  const auto process = platform::ServiceProcess::connect(kServiceName);
  if (!process) return std::unexpected(manager_error(process.error()));
  const auto served = serve_or_say_why_not(*process);
  const auto reported = process->report_stopped(served ? 0 : served.error().code);
  for (const auto& result : {served, reported}) {
    if (!result) {
      logging::error(kServiceLog, "Failed to run service", {manager_error(result.error()).field()});
    }
  }
  return {};
}

}  // namespace hostwarden
