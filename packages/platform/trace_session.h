// Running traces. A session is a folder `traces/NAME` of the machine folder:
//   events     the trace, which grows; whoever has something to report appends to it
//   running    more events: what ran when somebody last had the machine report it
//   settings   how many bytes its buffers hold, how it was started, and whose events it wants
//   lost       how many events it could not take; without the file none
// It goes on until somebody stops it, also without the program that started it.
#pragma once

#include <chrono>
#include <span>

#include "platform/event.h"
#include "platform/trace_file.h"

namespace platform {

struct TraceEventKind {
  TraceProvider provider;
  std::uint8_t opcode;
};

struct TraceSettings {
  std::uint32_t buffer_kilobytes = 0;
  std::uint32_t least_buffers = 0;
  std::uint32_t most_buffers = 0;
  std::uint32_t mode = 0;
  std::uint32_t flush_milliseconds = 0;
  std::uint32_t kernel_events = 0;  // a bit for each kind
  std::span<const TraceEventKind> with_stacks = {};
};

/// What a session wants of a provider.
struct TraceRequest {
  TraceProvider provider;
  std::uint8_t level;
  std::uint64_t keywords;        // a bit for each kind of event
  std::string_view filter = {};  // the process or package that it is for; empty for all
};

/// Fails with `kPrivilegeNotHeld` for programs that may not trace the machine.
Result<void> check_trace_privilege();

/// Fails with `kAlreadyExists` where a session has the name. The descriptor stands for this very
/// session, whoever has the name later.
Result<Descriptor> start_trace_session(const std::string& name, const TraceSettings& settings);
bool has_stopped(const Descriptor& session);
Result<void> enable_trace_provider(const std::string& name, const TraceRequest& request);
/// Fails with `kNoSuchSession` where none has the name.
Result<void> stop_trace_session(const std::string& name);

Result<std::vector<std::string>> trace_sessions();
Result<std::uint32_t> trace_events_lost(const std::string& name);
/// At the start of the machine, which no session outlives.
Result<void> forget_trace_sessions();

/// Has the machine report what runs, in the place of what it reported last.
Result<void> capture_trace_state(const std::string& name);
/// Writes what a session has recorded into a file, as far back as its buffers reach, and lets go of
/// what is older. The session goes on. Fails with `kTimeout` if another program holds the trace for
/// longer than `most`.
Result<void> flush_trace_session(const std::string& name, const std::filesystem::path& file,
                                 std::chrono::milliseconds most);

/// The events of a session, from its first.
Result<TraceReader> open_trace_session(const std::string& name);
/// Shows events as they come, until the session stops. Fails with `kAborted` when called off.
/// When its buffers are full, they are emptied: a session has one follower.
Result<void> follow_trace(TraceReader& trace, const Event& stop,
                          const std::function<void(const TraceEvent&)>& show);

}  // namespace platform
