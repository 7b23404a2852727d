// The clients of a pipe, served side by side.
#pragma once

#include <functional>
#include <future>
#include <list>

#include "platform/message_pipe.h"

namespace hostwarden {

/// Each client has a thread, and each user only so many: so nobody can keep the others waiting.
/// Whoever destroys this waits for those that are still served.
class ServedClients {
 public:
  explicit ServedClients(std::function<void(platform::MessagePipe)> serve)
      : serve_(std::move(serve)) {}

  /// Doesn't wait for the client. One too many finds its pipe closed, as does everybody while there
  /// are no more threads, which is an error.
  platform::Result<void> add(platform::MessagePipe pipe);

 private:
  struct Client {
    uid_t user;
    std::future<void> served;
  };

  std::function<void(platform::MessagePipe)> serve_;
  std::list<Client> clients_;
};

}  // namespace hostwarden
