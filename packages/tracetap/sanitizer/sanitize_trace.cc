/*
 * Copies a trace while dropping events that are unwanted, too old or can't be redacted, and
 * redacting the rest. `stack_filter_for` is a separate pass over the same trace, whose result the
 * caller hands to `sanitize_trace`. That one reads the first event to turn the wanted time into
 * the trace's own clock with `oldest_time`, then rewrites the file event by event.
 */
#include "tracetap/sanitizer/sanitize_trace.h"

#include "platform/system_time.h"
#include "tracetap/sanitizer/event_kinds.h"
#include "tracetap/sanitizer/redact.h"

namespace tracetap {
namespace {

using helper::attempt, helper::Failure, helper::Result;
using platform::TraceEvent, platform::TraceReader;

// Tells the events that may go once they are old. Others, such as the start of a process, are
// still needed to make sense of later ones.
bool is_activity(const TraceEvent& event) {
  if (event.provider == kDiskEvents) {
    return event.opcode >= kFirstOfDisk && event.opcode <= kLastOfDisk;
  }
  if (event.provider == kThreadEvents) {
    return event.opcode == kContextSwitch || event.opcode == kReadyThread;
  }
  return event.provider == kSampleEvents && event.opcode == kCpuSample;
}

bool is_unwanted(const TraceEvent& event, std::int64_t oldest) {
  if (event.provider == kConfigurationEvents) return true;
  if (event.provider == kTraceEvents) return event.opcode == kTraceExtension;
  if (event.provider == kStackEvents && event.opcode == kStack) {
    // A stack is judged by the time at the start of its payload, not by its own. If that can't be
    // read, `oldest` stands in for it and the stack isn't dropped for its age.
    return event.number<std::int64_t>(0).value_or(oldest) < oldest;
  }
  return is_activity(event) && event.time < oldest;
}

}  // namespace

// Reads the trace to its end, since a process or thread may turn up anywhere in it. None if the
// trace can't be opened or read through, or if the scan reaches no answer.
std::optional<StackFilter> stack_filter_for(const std::filesystem::path& trace,
                                            std::uint32_t launcher) {
  auto reader = TraceReader::open(trace);
  if (!reader) return std::nullopt;
  ProcessScan scan;
  while (true) {
    const auto event = reader->next();
    if (!event) return std::nullopt;
    // An empty event, unlike an error, marks the end of the trace.
    if (!*event) break;
    scan.add(**event);
  }
  auto threads = scan.foreign_threads(launcher);
  if (!threads) return std::nullopt;
  return StackFilter(*std::move(threads));
}

Result<void> sanitize_trace(const std::filesystem::path& from, const std::filesystem::path& to,
                            std::uint64_t since_ms, std::optional<StackFilter> stacks) {
  const auto header = TRY(attempt(TRY(attempt(TraceReader::open(from))).next()));
  // A trace without events yields an empty header here, which `oldest_time` refuses for its size.
  const std::int64_t oldest = TRY(oldest_time(header.value_or(TraceEvent{}), since_ms));
  return attempt(platform::rewrite_trace(from, to, [&](TraceEvent& event) {
    // `redact` comes last because it changes the event: the tests before it need the original
    // payload, and dropped events are spared the work.
    return !is_unwanted(event, oldest) && (!stacks || stacks->keeps(event)) && redact(event);
  }));
}

// Counts from the start time in the header, in units of the trace's frequency, and adds that to
// the header's own time.
Result<std::int64_t> oldest_time(const TraceEvent& header, std::uint64_t since_ms) {
  using platform::SystemTicks, std::chrono::milliseconds, std::chrono::seconds;
  // Starting 30 seconds early keeps what happened shortly before the requested time.
  constexpr SystemTicks kHalfAMinuteBefore1970 = platform::kUntil1970 - seconds(30);
  constexpr auto kLatest = floor<milliseconds>(SystemTicks::max() - kHalfAMinuteBefore1970);
  // Checked before the sum below, which would overflow beyond this.
  if (since_ms > kLatest.count()) return Failure("number too large to fit in target type");
  const SystemTicks since = kHalfAMinuteBefore1970 + milliseconds(since_ms);

  const auto unreadable = Failure(helper::because({platform::kInvalidParameter}));
  constexpr std::size_t kHeaderSize = 280;
  // Makes sure that the numbers read below are there: the last of them ends at byte 276.
  if (header.payload.size() < kHeaderSize) return unreadable;
  const auto frequency = *header.number<std::int64_t>(256),
             start = *header.number<std::int64_t>(264);
  if (*header.number<std::uint32_t>(272) != 1 || frequency <= 0) return unreadable;
  // The product can exceed 64 bits. With 10,000,000 ticks a second and a frequency of 1,000,000, a
  // time 5 seconds before the start gives -50,000,000 * 1,000,000 / 10,000,000, so 5,000,000 less
  // than the header's time.
  const __int128 time =
      header.time + (__int128{since.count()} - start) * frequency / SystemTicks::period::den;
  const auto result = static_cast<std::int64_t>(time);
  // Differs if the cast lost something, so a time beyond 64 bits is refused and not wrapped.
  if (result != time) return unreadable;
  return result;
}

}  // namespace tracetap
