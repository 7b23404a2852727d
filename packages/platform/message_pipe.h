// Pipes on which one write is one read.
#pragma once

#include <span>
#include <string>

#include "platform/event.h"
#include "platform/pipe_names.h"

namespace platform {

class MessagePipe {
 public:
  /// The client's end. Fails with `kFileNotFound` where nobody serves the name, and with
  /// `kPipeBusy` where the server has as many clients waiting as it takes.
  static Result<MessagePipe> connect(std::string_view name);
  explicit MessagePipe(Descriptor socket);
  MessagePipe(MessagePipe&&) noexcept = default;
  /// What the peer wrote and nobody read is thrown away: otherwise the peer could not read what was
  /// written to it last.
  ~MessagePipe();

  /// One message, valid until the next call. Fails with `kBrokenPipe` when the peer has closed its
  /// end and everything is read, and with `kMoreData` for a message above `most` bytes, which is
  /// lost.
  Result<std::string_view> read(std::size_t most, Patience patience = {});
  /// Fails with `kNoData` when the peer has gone.
  Result<void> write(std::string_view message, Patience patience = {});
  /// Several messages, in less time than one by one.
  Result<void> write_all(std::span<const std::string> messages, Patience patience = {});

  Result<ucred> peer() const { return peer_of(descriptor()); }
  int descriptor() const { return socket_.number(); }

 private:
  Descriptor socket_;
  std::string buffer_;
};

class MessagePipeServer {
 public:
  /// `backlog` clients wait until they are accepted; others are refused.
  static Result<MessagePipeServer> create(std::string_view name, PipeAccess access, int backlog);

  Result<MessagePipe> accept(Patience patience = {});
  int descriptor() const { return name_.descriptor(); }

 private:
  explicit MessagePipeServer(PipeName name) : name_(std::move(name)) {}

  PipeName name_;
};

}  // namespace platform
