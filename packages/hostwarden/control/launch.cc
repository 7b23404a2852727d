#include "hostwarden/control/launch.h"

#include <mutex>

#include <fmt/format.h>

#include "base/utf8.h"
#include "hostwarden/control/helper_arguments.h"
#include "hostwarden/control/start_program.h"
#include "hostwarden/logging/rate_limit.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/scan/scanner_pipe.h"
#include "hostwarden/trust/caller.h"
#include "log/event.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view name(SpawnError kind) {
  constexpr std::string_view kNames[] = {"NotElevatable",    "TargetNotFound", "SignatureInvalid",
                                         "InvalidArguments", "SpawnFailed",    "Internal"};
  return kNames[static_cast<int>(kind)];
}

template <class... Arguments>
std::unexpected<Failed> failed(SpawnError kind, fmt::format_string<Arguments...> text,
                               Arguments&&... arguments) {
  return std::unexpected(Failed{kind, fmt::format(text, std::forward<Arguments>(arguments)...)});
}

/// A helper stands beside the client, or one folder up.
std::expected<fs::path, Failed> find_program(HelperKind kind, const fs::path& client) {
  const fs::path folder = client.parent_path();
  for (const fs::path& place : {folder, folder.parent_path()}) {
    std::error_code error;
    if (fs::path program = place / names(kind).program; fs::exists(program, error)) return program;
  }
  return failed(SpawnError::TargetNotFound, "target binary {} not found near caller: {}",
                names(kind).program, client.native());
}

/// Anyone may have made a pipe of the scanner's name: the server must be our own program.
PeerCheck is_our_program(const platform::Event& stop) {
  return [&stop](const platform::MessagePipe& pipe) {
    const auto server = caller_of(pipe);
    return server && server->user == platform::own_user() &&
           verify_signer(server->image.file, server->image.path, &stop);
  };
}

/// The process that was started; 0 where a scanner serves already.
std::expected<pid_t, Failed> start_helper(const Launch& request, const platform::MessagePipe& pipe,
                                          const platform::Event& stop) {
  const auto client = caller_of(pipe);
  if (!client) {
    return failed(SpawnError::Internal, "failed to resolve control-pipe caller: {}",
                  platform::with_result_code(client.error()));
  }
  if (const auto trusted = check_caller(*client, request.helper, &stop); !trusted) {
    return failed(SpawnError::SignatureInvalid, "caller {} is not a trusted Kestrix process: {}",
                  client->image.path.native(), trusted.error());
  }
  const fs::path path = TRY(find_program(request.helper, client->image.path));
  const auto program = VerifiedFile::open(path, &stop);
  if (!program) {
    return failed(SpawnError::SignatureInvalid, "target {} failed signature verification: {}",
                  path.native(), program.error());
  }
  auto arguments = helper_arguments(request, client->process.id());
  if (!arguments) return std::unexpected(Failed{SpawnError::InvalidArguments, arguments.error()});

  switch (request.helper) {
    case HelperKind::UiAccessHelper:
      return start_in_session(*program, *std::move(arguments), *client);
    case HelperKind::NtfsScanner: {
      static std::mutex starting;  // who asks meanwhile gets the same scanner
      const std::lock_guard lock(starting);
      if (is_scanner_ready(is_our_program(stop))) return 0;
      const pid_t scanner = TRY(start_as_service(*program, *std::move(arguments), *client));
      wait_for_scanner(is_our_program(stop), stop);
      return scanner;
    }
    default:
      return start_as_service(*program, *std::move(arguments), *client);
  }
}

}  // namespace

ControlReply launch(const Launch& request, const platform::MessagePipe& client,
                    const platform::Event& stop) {
  const auto process = start_helper(request, client, stop);
  if (!process) {
    // Paths may hold any bytes, but replies are text.
    const Failed reply = {process.error().kind, to_valid_utf8(process.error().detail)};
    if (static RateLimit limit; limit.passes()) {
      logging::error(
          kControlLog, "Elevated launch failed",
          {{"code", logging::Shown{std::string(name(reply.kind))}}, {"detail", reply.detail}});
    }
    return reply;
  }
  if (*process != 0) {
    const std::string target(names(request.helper).kind);
    logging::info(kControlLog, "Launched elevated helper",
                  {{"target", logging::Shown{target}}, {"pid", *process}});
  }
  return Launched{static_cast<std::uint32_t>(*process)};
}

}  // namespace hostwarden
