#include "hostwarden/scan/scanner_pipe.h"

#include <future>
#include <list>
#include <thread>

#include "hostwarden/scan/scanner.h"
#include "log/event.h"

namespace hostwarden {
namespace {

using logging::ErrorChain;
using std::chrono::milliseconds;

constexpr std::size_t kMostClients = 16;
constexpr std::chrono::minutes kIdleTime{10};
constexpr milliseconds kRetryTime{100};

constexpr int kStartTries = 25;
constexpr milliseconds kStartPause{200};

}  // namespace

std::expected<void, ErrorChain> run_scanner_server(const PeerCheck& is_trusted) {
  auto server = platform::MessagePipeServer::create(kScannerPipe, platform::PipeAccess::Everyone,
                                                    kMostClients);
  if (!server) {
    const ErrorChain reason(platform::with_os_error(server.error()));
    const ErrorChain pipe_error("Pipe failed: " + reason.text(), reason);
    return std::unexpected(ErrorChain("Failed to scan volume: " + pipe_error.text(), pipe_error));
  }

  Scanner scanner;
  // As a parameter the pipe closes with the call, not when somebody asks for the result.
  const auto serve = [&](platform::MessagePipe pipe) {
    if (is_trusted(pipe)) scanner.serve(std::move(pipe));
  };
  std::list<std::future<void>> clients;
  while (true) {
    std::erase_if(clients, [](const auto& client) {
      return client.wait_for(milliseconds(0)) == std::future_status::ready;
    });
    if (clients.size() == kMostClients) {
      std::this_thread::sleep_for(kRetryTime);
      continue;
    }
    auto client = server->accept({.time = kIdleTime});
    if (client) {
      try {
        clients.push_back(std::async(std::launch::async, serve, *std::move(client)));
      } catch (const std::system_error& error) {  // there are no more threads
        logging::warn(kScannerLog, "Client refused", {{"error", logging::Shown(error.what())}});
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
