// What the system does when the machine starts: it deletes what was in use before, and starts the
// automatic services.
#include <sys/stat.h>

#include "log/print_error.h"
#include "platform/pending_deletions.h"
#include "platform/services.h"

namespace {

bool report(const char* what, const platform::Result<void>& result) {
  if (!result) logging::print_error("{}: {}", what, with_os_error(result.error()));
  return result.has_value();
}

}  // namespace

int main() {
  umask(022);  // as the services have it: what they rely on is not for others to write
  bool is_well = report("pending deletions", platform::carry_out_deletions());
  const auto services = platform::automatic_services();
  if (!services) return report("services", platform::Failure(services.error())), 1;
  for (const std::string& name : *services) {
    const auto started = platform::start_service(name);
    const bool runs_already = !started && started.error().code == platform::kServiceAlreadyRunning;
    is_well &= runs_already || report(name.c_str(), started);
  }
  return is_well ? 0 : 1;
}
