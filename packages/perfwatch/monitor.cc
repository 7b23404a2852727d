/*
 * Answers requests to start, take and stop the three kinds of counting. `handle_request` picks the
 * counter in the `Monitor` and the way to start it, and `handle` treats the actions alike for each
 * kind. An empty optional means that the kind isn't being counted; errors that the counters return
 * are logged and answered with `Failed`.
 */
#include "perfwatch/monitor.h"

#include <fmt/format.h>

#include "log/event.h"
#include "perfwatch/busiest.h"

namespace perfwatch {
namespace {

constexpr std::string_view kTarget = "perfwatch";

// The log tells the deed and the error, the answer only the error.
Response fail(const std::string& deed, const ErrorChain& error) {
  logging::warn(kTarget, fmt::format("{}: {}", deed, error.on_one_line()));
  return Failed{error.on_one_line()};
}

template <class Counter>
void stop(std::optional<Counter>& counter, std::string_view kind) {
  // Stopping what isn't counted is no error: the request still gets `Done`.
  if (!counter) return;
  counter.reset();
  logging::info(kTarget, fmt::format("Stopped counting {}", kind));
}

/// `start` makes a new counter. One that has stopped by itself gives way to a new one.
template <class Counter, class Start>
Response handle(Action action, std::string_view kind, std::optional<Counter>& counter,
                Start start) {
  switch (action) {
    case Action::StartCounting: {
      // A second start leaves the running counter and its earlier readings alone.
      if (counter && counter->is_running()) return Done{};
      stop(counter, kind);
      auto started = start();
      if (!started) return fail(fmt::format("Could not start counting {}", kind), started.error());
      counter.emplace(*std::move(started));
      logging::info(kTarget, fmt::format("Started counting {}", kind));
      return Done{};
    }
    case Action::TakeCounts: {
      if (!counter) return Failed{"not started"};
      const std::string deed = fmt::format("Could not take the {} counts", kind);
      // Only the network counter can get here, as the other two say that they are running whatever
      // happens.
      if (!counter->is_running()) {
        logging::warn(kTarget, "The session stopped delivering events, restarting it");
        // Emptied before the restart: if that fails, later takes answer "not started" until a new
        // start succeeds.
        counter.reset();
        auto restarted = start();
        if (!restarted) return fail(deed, restarted.error());
        counter.emplace(*std::move(restarted));
      }
      auto counts = counter->take();
      if (!counts) return fail(deed, counts.error());
      // Sorts and cuts the list in place, before the counts are moved into the answer.
      keep_busiest(counts->usages);
      return *std::move(counts);
    }
    case Action::StopCounting:
      stop(counter, kind);
      return Done{};
  }
  // Each action returns above. A new one needs its own case, since getting here is undefined
  // behaviour.
  std::unreachable();
}

}  // namespace

Response handle_request(Monitor& monitor, const Request& request) {
  switch (request.kind) {
    case Kind::Network:
      return handle(request.action, "Network", monitor.network,
                    [&] { return NetworkCounter::start(monitor.host, monitor.session); });
    case Kind::Disk:
      return handle(request.action, "Disk", monitor.disk, DiskCounter::start);
    case Kind::Gpu:
      return handle(request.action, "Gpu", monitor.gpu, GpuCounter::start);
  }
  std::unreachable();
}

}  // namespace perfwatch
