// Pipes for a stream of bytes, each under a name for one client.
#pragma once

#include "platform/pipe_names.h"

namespace platform {

class BytePipe {
 public:
  /// The name is random: nobody else has it.
  static Result<BytePipe> create(std::string_view name);
  BytePipe(BytePipe&&) noexcept = default;
  /// Dismisses a client that is still waiting.
  ~BytePipe();

  /// Our end of the connection, which blocks. Never waits: fails with `kPipeListening` as long as
  /// nobody has connected, and with `kNoData` when the client has left already.
  Result<Descriptor> connection() const;

 private:
  explicit BytePipe(PipeName name) : name_(std::move(name)) {}

  PipeName name_;
};

}  // namespace platform
