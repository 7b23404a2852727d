#include "hostwarden/commands.h"

#include <cstdio>

#include <fmt/format.h>

#include "hostwarden/logging/rate_limit.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/scan/scanner_pipe.h"
#include "hostwarden/service/initialize.h"
#include "hostwarden/service/registration.h"
#include "hostwarden/service/service.h"
#include "hostwarden/trust/caller.h"
#include "hostwarden/usn_read.h"
#include "platform/own_program.h"

namespace hostwarden {
namespace {

using Arguments = std::span<const std::string>;
using CommandResult = std::expected<void, ErrorChain>;

constexpr std::string_view kUsage = R"(Usage: Kestrix.Hostwarden.exe <command> [options]

Commands:


  usn-read <drive>       Read USN journal entries directly (no pipe server needed).
                         NTFS volumes only.
                         Prints each change with resolved path.
    Options:
      --from USN         Start reading from this USN (default: current journal position)
      --watch            Poll continuously for new changes (every 500ms)

  scan                   Run the NTFS scanner data-pipe server (spawned on demand by the service)
  install                Register and start the Windows service
  initialize             Copy binary to Program Files, register, and start service
  uninstall              Stop and remove the Windows service
  start                  Start an already-installed service
  stop                   Stop the running service
  status                 Query service state
  version                Print the app (MSIX) version this binary was built for

  (no command)           Run as Windows service foreground dispatcher

Examples:


  # Watch for file changes on C: in real time
  Kestrix.Hostwarden.exe usn-read C: --watch

)";

CommandResult print(std::FILE* stream, std::string_view text) {
  if (std::fwrite(text.data(), 1, text.size(), stream) == text.size() && std::fflush(stream) == 0) {
    return {};
  }
  return std::unexpected(ServiceError(platform::last_error()));
}

CommandResult print_usage(Arguments) { return print(stderr, kUsage); }

CommandResult print_version(Arguments) {
  return print(stdout, fmt::format("Kestrix.Hostwarden {} ({}, hostwarden {})\n", kProductVersion,
                                   kFlavor, kProgramVersion));
}

CommandResult install(Arguments) {
  const auto program = platform::own_program();
  if (!program) return std::unexpected(ServiceError(program.error()));
  TRY(install_service(*program));
  return start_service();
}

CommandResult uninstall(Arguments) {
  TRY(stop_service());
  return uninstall_service();
}

CommandResult show_status(Arguments) {
  constexpr const char* kNames[] = {"Starting", "Running", "Stopping", "Stopped"};
  const platform::ServiceState state = TRY(query_service_state());
  logging::info(kProgramLog, "Service state",
                {{"state", logging::Shown{kNames[static_cast<int>(state)]}}});
  return {};
}

bool may_scan(const platform::MessagePipe& client) {
  const auto caller = caller_of(client);
  const auto allowed =
      caller ? check_caller(*caller, HelperKind::NtfsScanner)
             : std::expected<void, std::string>(std::unexpect, with_os_error(caller.error()));
  // The service only looks whether a scanner is there.
  const bool is_service = caller && caller->user == platform::own_user() &&
                          caller->image.path.filename() == names(HelperKind::NtfsScanner).program;
  if (static RateLimit limit; !allowed && !is_service && limit.passes()) {
    logging::warn(kScannerLog, "Client refused", {{"error", allowed.error()}});
  }
  return allowed.has_value();
}

template <ServiceResult<void> (*command)()>
CommandResult run(Arguments) {
  return command();
}

constexpr struct {
  std::string_view name;
  CommandResult (*run)(Arguments);
} kCommands[] = {
    {"-V", print_version},
    {"version", print_version},
    {"--version", print_version},
    {"help", print_usage},
    {"--help", print_usage},
    {"scan", [](Arguments) { return run_scanner_server(may_scan); }},
    {"stop", run<stop_service>},
    {"start", run<start_service>},
    {"status", show_status},
    {"install", install},
    {"usn-read", [](Arguments arguments) { return usn_read(parse_usn_read_options(arguments)); }},
    {"uninstall", uninstall},
    {"initialize", run<initialize_service>},
};

}  // namespace

CommandResult run_command(Arguments arguments) {
  for (const auto& command : kCommands) {
    if (arguments.empty() || arguments[0] != command.name) continue;
    return command.run(arguments.subspan(1));
  }
  return run_service();
}

}  // namespace hostwarden
