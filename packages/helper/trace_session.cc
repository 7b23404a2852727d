#include "helper/trace_session.h"

#include <ranges>

#include <fmt/format.h>

#include "base/parse_unsigned.h"
#include "log/event.h"

namespace helper {

Result<TraceSession> TraceSession::start(std::string name, const platform::TraceSettings& settings,
                                         std::string keeping) {
  auto session = TRY(attempt(platform::start_trace_session(name, settings)));
  return TraceSession(std::move(session), std::move(name), std::move(keeping));
}

TraceSession::~TraceSession() {
  if (!session_ || has_stopped()) return;
  if (const auto stopped = stop_trace_session(name_); !stopped) {
    logging::warn("helper", fmt::format("{}: {}", keeping_, stopped.error().on_one_line()));
  }
}

std::vector<std::uint32_t> owners_of(std::string_view name, std::string_view prefix) {
  std::vector<std::uint32_t> owners;
  if (!name.starts_with(prefix)) return owners;
  for (const auto part : std::views::split(name.substr(prefix.size()), '-')) {
    const auto id = parse_unsigned<std::uint32_t>(std::string_view(part));
    if (!id || owners.size() == 2) break;
    owners.push_back(*id);
  }
  return owners;
}

Result<void> stop_trace_session(const std::string& name) {
  const auto stopped = platform::stop_trace_session(name);
  if (!stopped && stopped.error().code == platform::kNoSuchSession) return {};
  return attempt(stopped);
}

}  // namespace helper
