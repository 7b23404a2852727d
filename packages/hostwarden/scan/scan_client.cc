#include "hostwarden/scan/scan_client.h"

#include "archive/encode.h"
#include "log/event.h"

namespace hostwarden {

constexpr std::chrono::seconds kTimeToTakeMessage{60};

std::expected<std::string, std::string> encode_message(const ScanMessage& message) {
  auto bytes = archive::encode(message);
  if (!bytes) return std::unexpected("Serialization failed");
  if (bytes->size() <= kLongestScanMessage) return *std::move(bytes);
  return std::unexpected(fmt::format("Message is too large: {} bytes", bytes->size()));
}

void ScanClient::tell(const ScanEntry& file) {
  const auto message = encode_message(Entry{file});
  if (message) return write(*message);
  logging::warn(kScannerLog, "Skipped file",
                {{"path", file.path}, {"error", logging::Shown(message.error())}});
}

void ScanClient::end() { write(*encode_message(End{})); }

void ScanClient::write(std::string_view message) {
  const auto written = pipe_.write(message, {.time = kTimeToTakeMessage});
  // The other threads of the scan fail as well, but one line in the log is enough.
  if (written || !stop_.request_stop()) return;
  logging::debug(
      kScannerLog, "Scan ended early",
      {{"error", logging::Shown("Pipe failed: " + platform::with_os_error(written.error()))}});
}

}  // namespace hostwarden
