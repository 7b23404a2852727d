// What the system does when the machine starts: it deletes what was in use before, and what
// recorded the machine's last run, and starts the automatic services.
#include "helper/staging_folder.h"
#include "log/print_error.h"
#include "platform/new_files.h"
#include "platform/own_program.h"
#include "platform/pending_deletions.h"
#include "platform/services.h"
#include "platform/trace_session.h"

namespace {

bool report(const char* what, const platform::Result<void>& result) {
  if (!result) logging::print_error("{}: {}", what, with_os_error(result.error()));
  return result.has_value();
}

}  // namespace

int main() {
  platform::begin_program();
  platform::protect_new_files();  // the services have it from here
  bool is_well = report("pending deletions", platform::carry_out_deletions());
  is_well &= report("recordings", platform::forget_trace_sessions());
  is_well &= report("staging folders", helper::forget_staging_folders());
  const auto services = platform::automatic_services();
  if (!services) return report("services", platform::Failure(services.error())), 1;
  for (const std::string& name : *services) {
    const auto started = platform::start_service(name);
    const bool runs_already = !started && started.error().code == platform::kServiceAlreadyRunning;
    is_well &= runs_already || report(name.c_str(), started);
  }
  return is_well ? 0 : 1;
}
