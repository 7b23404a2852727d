// Events as the machine's kernel reports them, for tests.
#pragma once

#include <string_view>

#include "perfwatch/network/events.h"

namespace perfwatch {

inline platform::TraceEvent process_start(ProcessId process, std::u16string_view image,
                                          std::uint32_t session) {
  platform::TraceEvent event = {.provider = kProcessProvider, .id = 1};
  event.add("ProcessID", process);
  event.add("SessionID", session);
  event.add("ImageName", platform::kUtf16Text,
            {reinterpret_cast<const char*>(image.data()), image.size() * 2 + 2});
  return event;
}

/// TCP over IPv4 between 10.0.0.1 and another address.
inline platform::TraceEvent traffic(ProcessId process, Direction direction, std::uint32_t bytes,
                                    std::string_view other = "\x0A\x00\x00\x02") {
  platform::TraceEvent event = {
      .provider = kNetworkProvider,
      .id = static_cast<std::uint16_t>(direction == Direction::Sent ? 10 : 11)};
  event.add("PID", process);
  event.add("size", bytes);
  event.add("daddr", platform::kUint32, std::string_view(other.data(), 4));
  event.add("saddr", platform::kUint32, std::string_view("\x0A\x00\x00\x01", 4));
  return event;
}

}  // namespace perfwatch
