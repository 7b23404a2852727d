#include "perfwatch/network/kernel_session.h"

#include <algorithm>

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/network/events.h"
#include "platform/process.h"

namespace perfwatch {
namespace {

using helper::attempt, helper::Result;

/// Behind it stand the process ids of the launcher and of the helper: "1234-5678".
constexpr std::string_view kPrefix = "Kestrix-Perfwatch-Production-";

constexpr platform::TraceSettings kSettings = {
    .buffer_kilobytes = 64,
    .least_buffers = 4,
    .most_buffers = 16,
    .mode = 0x110,  // events are read as they come, and flushed often
    .flush_milliseconds = 250,
};

constexpr std::uint8_t kInformation = 4;

struct Wanted {
  platform::TraceRequest events;
  const char* deed;
};
constexpr Wanted kWanted[] = {
    {{.provider = kProcessProvider, .level = kInformation, .keywords = 0x10},
     "enable Kernel-Process events"},
    {{.provider = kNetworkProvider, .level = kInformation, .keywords = 0x30},  // IPv4 and IPv6
     "enable Kernel-Network events"},
};

bool is_stale(std::string_view name, std::uint32_t our_host) {
  const auto owners = helper::owners_of(name, kPrefix);
  if (owners.empty()) return false;
  return owners.front() == our_host || !std::ranges::all_of(owners, platform::is_running);
}

Result<void> stop_stale_sessions(pid_t host) {
  for (const std::string& name : TRY(attempt(platform::trace_sessions()))) {
    if (!is_stale(name, host)) continue;
    logging::info("perfwatch::network", fmt::format("Stopping stale session {}", name));
    if (const auto stopped = helper::stop_trace_session(name); !stopped) {
      logging::warn("perfwatch::network", fmt::format("Could not stop stale session {}: {}", name,
                                                      stopped.error().on_one_line()));
    }
  }
  return {};
}

}  // namespace

Result<helper::TraceSession> start_kernel_session(pid_t host) {
  TRY(attempt(platform::check_trace_privilege()));
  TRY(stop_stale_sessions(host));
  const std::string name = fmt::format("{}{}-{}", kPrefix, host, platform::own_id());
  auto session =
      TRY(helper::TraceSession::start(name, kSettings, "Failed to stop the session " + name));
  for (const Wanted& wanted : kWanted) {
    TRY(attempt(platform::enable_trace_provider(name, wanted.events), wanted.deed));
  }
  return session;
}

}  // namespace perfwatch
