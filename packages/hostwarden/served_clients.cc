#include "hostwarden/served_clients.h"

#include <algorithm>
#include <system_error>

namespace hostwarden {

constexpr int kMostClientsOfUser = 16;

platform::Result<void> ServedClients::add(platform::MessagePipe pipe) {
  std::erase_if(clients_, [](const Client& client) {
    return client.served.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
  });
  const uid_t user = TRY(pipe.peer()).uid;
  if (std::ranges::count(clients_, user, &Client::user) >= kMostClientsOfUser) return {};
  try {
    // As a parameter the pipe closes with the call, not when somebody asks for the result.
    clients_.push_back({user, std::async(std::launch::async, serve_, std::move(pipe))});
  } catch (const std::system_error&) {
    return platform::failure(platform::kNoMoreThreads);
  }
  return {};
}

}  // namespace hostwarden
