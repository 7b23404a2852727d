/*
 * Starts the kernel's and the JavaScript session of a launcher, and copies what a session holds
 * into a file. Both names carry the launcher's process id, which is how a later start finds
 * sessions whose launcher is gone. Starting therefore clears first: orphans, then leftovers under
 * its own two names, then the new sessions. A failing step returns its error at once through TRY.
 */
#include "tracetap/sessions.h"

#include <fmt/format.h>

#include "base/utf16.h"
#include "log/event.h"
#include "platform/process.h"
#include "tracetap/sanitizer/event_kinds.h"

namespace tracetap {
namespace {

using helper::attempt, helper::Failure, helper::Result, helper::TraceSession;

/// Behind it stand the launcher's process id and what is recorded: "1234-Kernel".
constexpr std::string_view kPrefix = "Kestrix-Trace-Production-";

// Recordings stay in memory, where the newest events take the place of the oldest.
constexpr std::uint32_t kInMemory = 0x400;
constexpr std::uint32_t kOfTheSystem = 0x2000000;
constexpr std::uint32_t kBufferKilobytes = 128;

// The same three kinds that StackFilter notes, since the stacks that follow belong to them.
constexpr platform::TraceEventKind kWithStacks[] = {
    {kSampleEvents, kCpuSample},
    {kThreadEvents, kContextSwitch},
    {kThreadEvents, kReadyThread},
};
// Least and most are equal, so the size is fixed: 2048 buffers of 128 KB are 256 MB. The
// JavaScript session has 512, or 64 MB.
constexpr platform::TraceSettings kKernel = {
    .buffer_kilobytes = kBufferKilobytes,
    .least_buffers = 2048,
    .most_buffers = 2048,
    .mode = kOfTheSystem | kInMemory,
    // Processes, threads, images, context switches, disks, ready threads and CPU samples.
    .kernel_events = 0x1000D17,
    .with_stacks = kWithStacks,
};
constexpr platform::TraceSettings kJavaScript = {
    .buffer_kilobytes = kBufferKilobytes,
    .least_buffers = 512,
    .most_buffers = 512,
    .mode = kInMemory,
};

Result<void> stop_orphans() {
  TRY(attempt(platform::check_trace_privilege()));
  for (const std::string& name : TRY(attempt(platform::trace_sessions()))) {
    const auto owners = helper::owners_of(name, kPrefix);
    // No owner means that the name isn't one of ours, and such a session is left alone. So is one
    // whose launcher still runs.
    if (owners.empty() || platform::is_running(owners.front())) continue;
    logging::info("tracetap::etw", "Stopping orphaned session " + name);
    TRY(helper::stop_trace_session(name));
  }
  return {};
}

Result<TraceSession> start_session(const std::string& name,
                                   const platform::TraceSettings& settings) {
  return TraceSession::start(name, settings, "Failed to stop the session");
}

// If the provider can't be enabled, the session goes out of scope here and is stopped with it.
Result<TraceSession> start_javascript_session(const std::string& name, const Launcher& launcher) {
  auto session = TRY(start_session(name, kJavaScript));
  TRY(attempt(platform::enable_trace_provider(
      name,
      {.provider = kJavaScriptEvents, .level = 4, .keywords = 0x1, .filter = launcher.package})));
  return session;
}

}  // namespace

Result<Sessions> start_sessions(const Launcher& launcher) {
  TRY(attempt(stop_orphans(), "reclaim orphaned sessions"));
  const std::string name = fmt::format("{}{}", kPrefix, launcher.process);
  const std::string kernel_name = name + "-Kernel", javascript_name = name + "-JavaScript";
  // stop_orphans passes these over because their launcher is running, yet their names must be free
  // before the new sessions start.
  for (const std::string& left : {kernel_name, javascript_name}) {
    TRY(helper::stop_trace_session(left));
  }
  auto kernel = TRY(attempt(start_session(kernel_name, kKernel), "start kernel recording"));
  auto javascript = TRY(
      attempt(start_javascript_session(javascript_name, launcher), "start JavaScript recording"));
  // The runtime's events share the JavaScript session, but are filtered by process id instead of
  // package.
  TRY(attempt(platform::enable_trace_provider(javascript_name,
                                              {.provider = kRuntimeEvents,
                                               .level = 5,
                                               .keywords = 0x18,  // what is loaded and compiled
                                               .filter = std::to_string(launcher.process)}),
              "enable host CLR events"));
  return Sessions{std::move(javascript), std::move(kernel)};
}

Result<std::uint32_t> take_snapshot(const std::string& session, const std::filesystem::path& file) {
  TRY(check_lengths(session, file.native()));
  constexpr std::chrono::seconds kPatience(5);  // with other programs that hold the recording
  TRY(attempt(platform::flush_trace_session(session, file, kPatience)));
  // Asked after the flush, so the count covers what the file may lack.
  return attempt(platform::trace_events_lost(session));
}

Result<void> check_lengths(std::string_view session, std::string_view file) {
  // The limits are in UTF-16 units and the conversion yields bytes, two to a unit. An emoji counts
  // as two units.
  const auto units = [](std::string_view text) { return utf16_from_utf8(text).size() / 2; };
  if (units(session) > 127) return Failure("ETW session name too long");
  if (units(file) > 1023) return Failure("ETW output path too long");
  return {};
}

}  // namespace tracetap
