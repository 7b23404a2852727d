// Events as the machine's kernel reports them, for tests.
#pragma once

#include <string_view>

#include "perfwatch/network/events.h"

namespace perfwatch {

/// Adds a property at the end of an event's payload.
inline void add_property(platform::TraceEvent& event, std::string_view name,
                         std::string_view data) {
  event.properties.push_back(
      {.name = std::string(name), .size = static_cast<std::uint32_t>(data.size())});
  event.payload.insert(event.payload.end(), data.begin(), data.end());
}

inline std::string bytes_of(std::uint32_t number) {
  return std::string(reinterpret_cast<const char*>(&number), sizeof number);
}

inline platform::TraceEvent process_start(ProcessId process, std::u16string_view image,
                                          std::uint32_t session) {
  platform::TraceEvent event = {.provider = platform::TraceProvider(kProcessProvider), .id = 1};
  add_property(event, "ProcessID", bytes_of(process));
  add_property(event, "SessionID", bytes_of(session));
  add_property(event, "ImageName",
               {reinterpret_cast<const char*>(image.data()), image.size() * 2 + 2});
  return event;
}

/// TCP over IPv4 between 10.0.0.1 and another address.
inline platform::TraceEvent traffic(ProcessId process, Direction direction, std::uint32_t bytes,
                                    std::string_view other = "\x0A\x00\x00\x02") {
  platform::TraceEvent event = {
      .provider = platform::TraceProvider(kNetworkProvider),
      .id = static_cast<std::uint16_t>(direction == Direction::Sent ? 10 : 11)};
  add_property(event, "PID", bytes_of(process));
  add_property(event, "size", bytes_of(bytes));
  add_property(event, "daddr", std::string_view(other.data(), 4));
  add_property(event, "saddr", std::string_view("\x0A\x00\x00\x01", 4));
  return event;
}

}  // namespace perfwatch
