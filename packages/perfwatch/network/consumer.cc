/*
 * Follows a trace on a thread of its own and adds its events to a `Traffic`. The consumer lives on
 * the heap because the thread keeps a pointer to it. `stop_` carries the wish to end to the
 * thread, and `ended_` tells `is_running` that it has ended, for whatever reason.
 */
#include "perfwatch/network/consumer.h"

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/network/events.h"
#include "platform/thread.h"
#include "platform/trace_session.h"

namespace perfwatch {

platform::Result<std::unique_ptr<Consumer>> Consumer::start(platform::TraceReader trace,
                                                            std::uint32_t session) try {
  std::unique_ptr<Consumer> consumer(new Consumer(std::move(trace), session));
  consumer->thread_ = TRY(platform::start_thread([it = consumer.get()] { it->consume(); }));
  return consumer;
} catch (const std::system_error& error) {  // no more descriptors
  return platform::Failure(platform::error_from(error.code().value()));
}

// Only asks the thread to end. `thread_` is the last member and so is destroyed first: its
// `jthread` joins before the members that the thread uses go.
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
