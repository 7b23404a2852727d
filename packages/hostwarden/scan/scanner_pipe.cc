#include "hostwarden/scan/scanner_pipe.h"

#include <thread>

#include "hostwarden/logging/targets.h"
#include "hostwarden/product.h"
#include "hostwarden/scan/scanner.h"
#include "hostwarden/served_clients.h"
#include "log/event.h"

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
  auto server = platform::MessagePipeServer::create(kScannerPipe, platform::PipeAccess::Everyone,
                                                    kWaitingClients);
  if (!server) {
    const ErrorChain reason(platform::with_os_error(server.error()));
    const ErrorChain pipe_error("Pipe failed: " + reason.text(), reason);
    return std::unexpected(ErrorChain("Failed to scan volume: " + pipe_error.text(), pipe_error));
  }

  Scanner scanner;
  ServedClients clients([&](platform::MessagePipe client) {
    if (is_trusted(client)) scanner.serve(std::move(client));
  });
  while (true) {
    auto client = server->accept({.time = kIdleTime});
    if (client) {
      if (const auto served = clients.add(*std::move(client)); !served) {
        logging::warn(kScannerLog, "Client refused",
                      {{"error", logging::Shown(platform::with_os_error(served.error()))}});
      }
    } else if (client.error().code != platform::kTimeout) {
      std::this_thread::sleep_for(kRetryTime);
    } else if (!scanner.is_scanning()) {
      logging::info(kScannerLog, "Scanner idle; exiting");
      return {};
    }
  }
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
