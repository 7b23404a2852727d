#include "perfwatch/network/network_counter.h"

#include "base/utf8.h"
#include "perfwatch/figures.h"
#include "perfwatch/network/kernel_session.h"
#include "platform/accounts.h"
#include "platform/process.h"
#include "platform/trace_session.h"

namespace perfwatch {
namespace {

/// Sessions go by their user's number, and the machine's own processes are root's.
ProcessInfo look_up(ProcessId id) {
  ProcessInfo info;
  const auto process = platform::Process::open(static_cast<pid_t>(id));
  if (!process) return info;
  // Anybody can give a program a name that is no text, and no message holds one.
  const auto image = platform::image_of(*process);
  if (image && is_utf8(image->path.native())) info.image = image->path;
  if (const auto account = platform::account_of(*process)) info.session = account->user;
  return info;
}

}  // namespace

helper::Result<NetworkCounter> NetworkCounter::start(pid_t host, std::uint32_t session) {
  helper::TraceSession trace = TRY(start_kernel_session(host));
  auto events = TRY(helper::attempt(platform::open_trace_session(trace.name()),
                                    "open the session for consuming"));
  auto consumer = TRY(helper::attempt(Consumer::start(std::move(events), session)));
  return NetworkCounter(std::move(consumer), std::move(trace));
}

helper::Result<NetworkCounts> NetworkCounter::take() {
  const std::uint32_t lost = platform::trace_events_lost(session_.name()).value_or(events_lost_);
  const auto newly_lost =
      static_cast<std::uint32_t>(growth(std::exchange(events_lost_, lost), lost));

  Traffic& traffic = consumer_->traffic();
  std::unordered_map<ProcessId, ProcessInfo> looked_up;
  for (const ProcessId process : traffic.take_unknown()) {
    looked_up.emplace(process, look_up(process));
  }
  const std::uint64_t elapsed = stopwatch_.lap();
  Traffic::Counts counts = traffic.take(std::move(looked_up));
  for (ProcessImage& image : counts.images) images_.add(std::move(image));
  return NetworkCounts{elapsed, newly_lost, std::move(counts.usages), images_.take()};
}

}  // namespace perfwatch
