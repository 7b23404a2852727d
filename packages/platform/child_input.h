// What a client writes into its socket, as a child's standard input.
#pragma once

#include <sys/types.h>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// The child reads a plain pipe. Of a socket that it left before all was read the client would get
/// an error; so it gets the end, and what it still writes is dropped.
class ChildInput {
 public:
  explicit ChildInput(Descriptor client) : client_(std::move(client)) {}
  ChildInput(ChildInput&&) noexcept = default;
  ~ChildInput();

  /// The pipe's end for the child.
  Result<Descriptor> open();
  /// Hands on what the client writes until that ends, or until `stop` is readable. Whoever the
  /// child left behind may read on. The caller ignores SIGPIPE.
  void hand_on(int stop = -1);

 private:
  ssize_t move() const;

  Descriptor client_;  // until it has ended
  Descriptor pipe_;    // until nobody reads it any more
};

}  // namespace platform
