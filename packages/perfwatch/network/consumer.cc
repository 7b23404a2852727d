#include "perfwatch/network/consumer.h"

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/network/events.h"
#include "platform/trace_session.h"

namespace perfwatch {

Consumer::Consumer(platform::TraceReader trace, std::uint32_t session)
    : trace_(std::move(trace)), traffic_(session), thread_([this] { consume(); }) {}

Consumer::~Consumer() { stop_.set(); }

void Consumer::consume() {
  const auto result = platform::follow_trace(trace_, stop_, [&](const platform::TraceEvent& event) {
    add_event(event, drives_, traffic_);
  });
  if (!result && result.error().code != platform::kAborted) {
    logging::warn("perfwatch::etw", fmt::format("Stopped consuming the session: {}",
                                                platform::with_result_code(result.error())));
  }
  ended_.set();
}

}  // namespace perfwatch
