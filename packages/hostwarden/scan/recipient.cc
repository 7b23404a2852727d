#include "hostwarden/scan/recipient.h"

#include "archive/encode.h"
#include "hostwarden/logging/targets.h"
#include "log/event.h"

namespace hostwarden {

constexpr std::chrono::seconds kTimeToTakeMessage{60};

std::expected<std::string, std::string> encode_message(const ScanMessage& message) {
  auto bytes = archive::encode(message);
  if (!bytes) return std::unexpected("Serialization failed");
  if (bytes->size() <= kLongestScanMessage) return *std::move(bytes);
  return std::unexpected(fmt::format("Message is too large: {} bytes", bytes->size()));
}

void Recipient::write(std::span<const std::string> messages) {
  const auto written = pipe_.write_all(messages, {.time = kTimeToTakeMessage});
  // The other threads of the scan fail as well, but one line in the log is enough.
  if (written || !stop_.request_stop()) return;
  const std::string reason = platform::with_os_error(written.error());
  logging::debug(kScannerLog, "Scan ended early",
                 {{"error", logging::Shown("Pipe failed: " + reason)}});
}

void Recipient::end() {
  ended_ = true;  // who gets the message may ask again at once
  write({{*encode_message(End{})}});
}

bool Recipient::is_waiting() const {
  const auto hung_up = platform::wait_for(pipe_.descriptor(), 0, {.time = std::chrono::seconds(0)});
  return !ended_ && !hung_up;
}

}  // namespace hostwarden
