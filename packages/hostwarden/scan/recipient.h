// Who gets the list of a scan. Several threads add to it at the same time.
#pragma once

#include <atomic>
#include <expected>
#include <span>
#include <stop_token>
#include <string>

#include "hostwarden/scan/messages.h"
#include "platform/message_pipe.h"

namespace hostwarden {

/// The bytes of a message, or "Message is too large: 4104 bytes".
std::expected<std::string, std::string> encode_message(const ScanMessage& message);

class Recipient {
 public:
  explicit Recipient(platform::MessagePipe pipe) : pipe_(std::move(pipe)) {}

  /// Sends messages, and waits while the client has enough to read.
  void write(std::span<const std::string> messages);
  /// Tells that the client knows all files now.
  void end();
  /// Whether the client is there and has not been told that. It may leave while nothing is written.
  bool is_waiting() const;

  /// Ends the scan early, as happens by itself when the client is gone or stands still.
  void stop() { stop_.request_stop(); }
  std::stop_token stopped() const { return stop_.get_token(); }

 private:
  platform::MessagePipe pipe_;
  std::stop_source stop_;
  std::atomic<bool> ended_ = false;
};

}  // namespace hostwarden
