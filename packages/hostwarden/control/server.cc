#include "hostwarden/control/server.h"

#include <exception>
#include <optional>

#include <fmt/format.h>

#include "archive/decode.h"
#include "archive/encode.h"
#include "hostwarden/control/launch.h"
#include "hostwarden/logging/rate_limit.h"
#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/served_clients.h"
#include "log/event.h"
#include "platform/message_pipe.h"

namespace hostwarden {
namespace {

using logging::Level, platform::MessagePipe, platform::MessagePipeServer;
using std::chrono::seconds;

constexpr int kWaitingClients = 4;
constexpr seconds kRetryTime{5};
constexpr seconds kMessageTime{10};  // for the request, and again for the reply

void tell(Level level, std::string message, std::string error) {
  logging::write(
      {level, kControlLog, std::move(message), {{"error", logging::Shown{std::move(error)}}}});
}

ControlReply answer(const ControlRequest& request, const MessagePipe& client,
                    const platform::Event& stop) {
  if (std::holds_alternative<Ping>(request)) return Pong{};
  if (std::holds_alternative<AskVersion>(request)) {
    return Version{1, fmt::format("{}-{}", kFlavor, kProgramVersion)};
  }
  // The service goes on, whatever happens to one request.
  try {
    return launch(std::get<Launch>(request), client, stop);
  } catch (const std::exception& error) {
    tell(Level::Error, "Control dispatch task failed", error.what());
    return Failed{SpawnError::Internal, "internal error"};
  }
}

/// One request and one reply. A client that leaves without a request gets none.
platform::Result<void> serve(MessagePipe client, const platform::Event& stop) {
  const auto message = client.read(kLongestControlRequest, {.time = kMessageTime, .stop = &stop});
  const auto failed_with = [&](std::uint32_t code) {
    return !message && message.error().code == code;
  };
  if (message == "" || failed_with(platform::kBrokenPipe)) return {};
  if (!message && !failed_with(platform::kMoreData)) return std::unexpected(message.error());

  ControlReply reply = Failed{SpawnError::Internal, "malformed request"};
  if (const auto request = archive::decode<ControlRequest>(message.value_or(""))) {
    reply = answer(*request, client, stop);
  } else if (static RateLimit limit; limit.passes()) {
    tell(Level::Warn, "Failed to decode control request",
         message ? "no valid archive" : with_os_error(message.error()));
  }
  return client.write(archive::encode(reply).value(), {.time = kMessageTime});
}

void tell_if_failed(const platform::Result<void>& served) {
  static RateLimit limit;
  if (served || !limit.passes()) return;
  tell(Level::Debug, "Control client handling failed", with_os_error(served.error()));
}

/// The pipe, as soon as its name can be had; nothing after a stop.
std::optional<MessagePipeServer> create_pipe(const platform::Event& stop) {
  do {
    auto server =
        MessagePipeServer::create(kControlPipe, platform::PipeAccess::Everyone, kWaitingClients);
    if (server) return *std::move(server);
    tell(Level::Error, "Failed to create the control pipe; retrying",
         with_os_error(server.error()));
  } while (platform::sleep_unless(stop, kRetryTime));
  return std::nullopt;
}

}  // namespace

void run_control_server(const platform::Event& stop) {
  auto server = create_pipe(stop);
  ServedClients clients(
      [&](MessagePipe client) { tell_if_failed(serve(std::move(client), stop)); });
  while (server && !stop.is_set()) {
    auto client = server->accept({.stop = &stop});
    if (client) {
      tell_if_failed(clients.add(*std::move(client)));
    } else if (!stop.is_set()) {
      tell(Level::Debug, "Control pipe connect failed", with_os_error(client.error()));
      platform::sleep_unless(stop, kRetryTime);  // the system is short of something
    }
  }
}

}  // namespace hostwarden
