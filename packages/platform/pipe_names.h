// The names that pipes have in the machine folder: `\\.\pipe\NAME` is the socket `pipes/NAME`.
#pragma once

#include <sys/socket.h>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

enum class PipeAccess {
  Owner,     // the user who made the pipe, and root
  Everyone,  // the pipe's program checks who calls
};

/// A listening socket under its name, which it takes away again when it goes.
class PipeName {
 public:
  /// Fails with `kAccessDenied` while a program serves the name. What an ended program left over
  /// gives way, and so does whatever a stranger put in the place of a pipe that everyone may use.
  static Result<PipeName> create(std::string_view name, int socket_type, PipeAccess access,
                                 int backlog);
  /// For the owner alone, under a name so random that nobody else has it. Waits for no other
  /// program.
  static Result<PipeName> create_random(std::string_view name, int socket_type, int backlog);
  PipeName(PipeName&&) noexcept = default;
  ~PipeName();

  int descriptor() const { return socket_.number(); }

 private:
  PipeName(Descriptor folder, std::string name, Descriptor socket);
  /// The pipe is ready before it gets its name.
  static Result<PipeName> serve(Descriptor folder, std::string first_name, std::string_view name,
                                int socket_type, PipeAccess access, int backlog);

  Descriptor folder_;
  std::string name_;
  Descriptor socket_;
};

/// Removes the names with this beginning whose programs were killed. For names that nobody takes
/// again: others could just be getting a new program.
void remove_left_pipes(std::string_view prefix);

/// A socket that is connected to the program behind a name, and doesn't block.
Result<Descriptor> connect_to_pipe(std::string_view name, int socket_type);

/// The process at the other end. Of a server, the one that made the name.
Result<ucred> peer_of(int socket);

}  // namespace platform
