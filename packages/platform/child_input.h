// What a client writes into its socket, as a child's standard input.
#pragma once

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Has a client read the end, and drops what it still writes. If its socket were just closed with
/// something unread, it would get an error. Returns at once.
void dismiss(Descriptor client);

/// The child reads a plain pipe, which it may leave before all is read: the client is then
/// dismissed.
class ChildInput {
 public:
  explicit ChildInput(Descriptor client) : client_(std::move(client)) {}
  ChildInput(ChildInput&&) noexcept = default;
  ~ChildInput() {
    if (client_) dismiss(std::move(client_));
  }

  /// The pipe's end for the child.
  Result<Descriptor> open();
  /// Hands on what the client writes until that ends, or until `stop` is readable. Whoever the
  /// child left behind may read on. The caller ignores SIGPIPE.
  void hand_on(int stop = -1);

 private:
  Descriptor client_;  // until it has ended, or is dismissed
  Descriptor pipe_;
};

}  // namespace platform
