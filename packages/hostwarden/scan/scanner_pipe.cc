#include "hostwarden/scan/scanner_pipe.h"

#include <thread>

#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/scan/scanner.h"
#include "hostwarden/served_clients.h"
#include "log/event.h"
#include "platform/file_watch.h"
#include "platform/own_program.h"

namespace hostwarden {
namespace {

using std::chrono::milliseconds;

constexpr int kWaitingClients = 16;
constexpr std::chrono::minutes kIdleTime{10};
constexpr milliseconds kRetryTime{100};

constexpr int kStartTries = 25;
constexpr milliseconds kStartPause{200};

}  // namespace

std::expected<void, ErrorChain> run_scanner_server(const PeerCheck& is_trusted) {
  Scanner scanner;
  ServedClients clients([&](platform::MessagePipe client) {
    if (is_trusted(client)) scanner.serve(std::move(client));
  });
  // Goes first, so that the next scanner can serve while the last clients here get their lists.
  auto server = platform::MessagePipeServer::create(kScannerPipe, platform::PipeAccess::Everyone,
                                                    kWaitingClients);
  if (!server) {
    const ErrorChain reason(platform::with_os_error(server.error()));
    const ErrorChain pipe_error("Pipe failed: " + reason.text(), reason);
    return std::unexpected(ErrorChain("Failed to scan volume: " + pipe_error.text(), pipe_error));
  }

  // An update takes the program away, or puts another in its place.
  auto update = platform::FileWatch::open(platform::own_program().value_or(""));
  while (platform::has_own_file()) {
    pollfd news[] = {{server->descriptor(), POLLIN, 0},
                     {update ? update->descriptor() : -1, POLLIN, 0}};
    if (!platform::wait_for_any(news, kIdleTime) && !scanner.is_scanning()) {
      logging::info(kScannerLog, "Scanner idle; exiting");
      return {};
    }
    if (news[1].revents) (void)update->wait({});  // or it would be told again
    if (!news[0].revents) continue;
    auto client = server->accept({.time = milliseconds(0)});
    if (!client) {
      std::this_thread::sleep_for(kRetryTime);
    } else if (const auto served = clients.add(*std::move(client)); !served) {
      logging::warn(kScannerLog, "Client refused",
                    {{"error", logging::Shown(platform::with_os_error(served.error()))}});
    }
  }
  return {};
}

bool is_scanner_ready(const PeerCheck& is_trusted) {
  const auto pipe = platform::MessagePipe::connect(kScannerPipe);
  return pipe && is_trusted(*pipe);
}

void wait_for_scanner(const PeerCheck& is_trusted, const platform::Event& stop) {
  for (int tries = 0; tries < kStartTries; ++tries) {
    if (is_scanner_ready(is_trusted) || !platform::sleep_unless(stop, kStartPause)) return;
  }
  logging::warn("hostwarden::spawn", "Scanner data pipe did not become available within timeout");
}

}  // namespace hostwarden
