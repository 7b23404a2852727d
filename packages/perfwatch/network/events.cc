/*
 * Turns kernel events into calls on a `Traffic`. `add_event` knows two kinds: process starts,
 * whose image and session are looked up by property name, and network traffic, whose fields are
 * read at fixed offsets. Sizes are checked before numbers are read, so events that are too short
 * add nothing.
 */
#include "perfwatch/network/events.h"

#include <algorithm>

#include "base/read_at.h"
#include "base/utf16.h"

namespace perfwatch {
namespace {

using platform::TraceEvent;
using Bytes = std::span<const std::uint8_t>;

constexpr std::uint16_t kProcessStart = 1;

/// TCP and UDP have events of their own.
struct TrafficEvent {
  std::uint16_t tcp, udp;
  Direction direction;
  std::size_t address_size;
};
// The id 43, for example, is in the second row: bytes received over UDP, between addresses of 4
// bytes.
constexpr TrafficEvent kTrafficEvents[] = {
    {10, 42, Direction::Sent, 4},
    {11, 43, Direction::Received, 4},
    {26, 58, Direction::Sent, 16},
    {27, 59, Direction::Received, 16},
};

/// The bytes of a property; none where the event has no such property.
Bytes property(const TraceEvent& event, std::string_view name) {
  std::size_t at = 0;
  for (const platform::TraceProperty& property : event.properties) {
    // `at` never passes the end of the payload, so the difference can't wrap around. A property
    // that reaches beyond the end stops the search, as those after it can't be there either.
    if (property.size > event.payload.size() - at) break;
    if (property.name == name) return Bytes(event.payload).subspan(at, property.size);
    at += property.size;
  }
  return {};
}

// Reads UTF-16 up to a zero unit or the end, and leaves out an odd last byte. Empty text gives
// none.
std::optional<std::string> text(Bytes bytes) {
  std::size_t size = 0;
  while (size + 2 <= bytes.size() && (bytes[size] != 0 || bytes[size + 1] != 0)) size += 2;
  if (size == 0) return std::nullopt;
  return utf8_from_utf16({reinterpret_cast<const char*>(bytes.data()), size});
}

}  // namespace

void add_event(const TraceEvent& event, std::span<const platform::DriveDevice> drives,
               Traffic& traffic) {
  const Bytes payload = event.payload;
  if (event.provider == kProcessProvider && event.id == kProcessStart && payload.size() >= 4) {
    ProcessInfo info = {.image = text(property(event, "ImageName")), .session = {}};
    if (info.image) info.image = show_image(*std::move(info.image), drives);
    const Bytes session = property(event, "SessionID");
    // Without a whole session number the session stays empty, and the process is added all the
    // same.
    if (session.size() >= 4) info.session = read_at<std::uint32_t>(session, 0);
    traffic.add_process(read_at<std::uint32_t>(payload, 0), std::move(info));
  }
  if (event.provider != kNetworkProvider) return;
  for (const auto& [tcp, udp, direction, address_size] : kTrafficEvents) {
    if (event.id != tcp && event.id != udp) continue;
    // The process id is at 0, the number of bytes at 4, and both addresses follow from 8 on: at
    // least 16 bytes with short addresses, 40 with long ones.
    if (payload.size() < 8 + 2 * address_size) continue;
    // One loopback address, at either end, is enough to leave the traffic out.
    if (is_loopback(payload.subspan(8, address_size)) ||
        is_loopback(payload.subspan(8 + address_size, address_size))) {
      continue;
    }
    traffic.add_bytes(read_at<std::uint32_t>(payload, 0), direction,
                      read_at<std::uint32_t>(payload, 4));
  }
}

std::string show_image(std::string image, std::span<const platform::DriveDevice> drives) {
  constexpr std::string_view kNetworkShare = "\\Device\\Mup\\";
  if (image.starts_with(kNetworkShare)) return "\\\\" + image.substr(kNetworkShare.size());
  for (const auto& [device, drive] : drives) {
    // The added backslash keeps "\Device\HarddiskVolume3" from matching an image on
    // "\Device\HarddiskVolume30". An image no drive matches is shown unchanged.
    if (image.starts_with(device + '\\')) return drive + image.substr(device.size());
  }
  return image;
}

// Needs 4 or 16 bytes, as the comparisons below read up to byte 12 without a check.
bool is_loopback(Bytes address) {
  constexpr std::array<std::uint8_t, 12> kMappedIpv4 = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};
  constexpr std::array<std::uint8_t, 16> kOurselves = {0, 0, 0, 0, 0, 0, 0, 0,
                                                       0, 0, 0, 0, 0, 0, 0, 1};
  if (address.size() == 4) return address[0] == 127;
  if (std::ranges::equal(address.first(12), kMappedIpv4)) return address[12] == 127;
  return std::ranges::equal(address, kOurselves);
}

}  // namespace perfwatch
