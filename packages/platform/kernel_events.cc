/*
 * Builds the events that open a trace: one that describes the trace itself, then a snapshot of the
 * processes and threads that run already. The snapshot comes from `/proc` and the process helpers
 * while the system keeps changing, so a process that ends halfway is left out. Event times come
 * from the boot clock; the calendar date is worked out once, in `describe_trace`.
 */
#include "platform/kernel_events.h"

#include <algorithm>
#include <chrono>

#include <fmt/format.h>

#include "base/utf16.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/system_time.h"

namespace platform {
namespace {

using namespace std::chrono;

constexpr std::uint8_t kRunning = 3;  // rather than starting or ending
constexpr std::size_t kLongestCommandLine = 32'766;

std::int64_t ticks_of(BootClock::time_point time) {
  return floor<SystemTicks>(time.time_since_epoch()).count();
}

TraceEvent new_event(const TraceProvider& provider, std::uint8_t opcode) {
  return {.provider = provider,
          .version = 3,
          .opcode = opcode,
          .flags = k64BitEvent,
          .time = ticks_of(BootClock::now())};
}

/// The program that a process runs; empty for the kernel's own. The name that `/proc` has for the
/// process won't do: it may be that of a script, or any text that the program chose.
std::string program_of(std::uint32_t process) {
  constexpr std::string_view kReplaced = " (deleted)";  // what the kernel adds then
  std::error_code error;
  std::string path = std::filesystem::read_symlink(fmt::format("/proc/{}/exe", process), error);
  // The suffix is cut only if no file has the whole name, since a program may really be called
  // that. A deleted `/usr/bin/a` reads as `/usr/bin/a (deleted)` and becomes `/usr/bin/a`.
  if (path.ends_with(kReplaced) && !std::filesystem::exists(path, error)) {
    path.resize(path.size() - kReplaced.size());
  }
  return path;
}

TraceEvent describe_process(std::uint32_t id, std::uint32_t parent) {
  std::string command_line = read_kernel_file(fmt::format("/proc/{}/cmdline", id));
  // The kernel ends each argument with a zero, which would end the text early for a reader:
  // `ls\0-l\0` becomes `ls -l `.
  std::ranges::replace(command_line, '\0', ' ');
  // Counted in UTF-8 bytes, before the conversion. UTF-16 never takes more units than that, so
  // with the final zero the text stays within 32,767 units.
  command_line.resize(std::min(command_line.size(), kLongestCommandLine));

  TraceEvent event = new_event(kProcessEvents, kRunning);
  event.process = id;
  event.add("UniqueProcessKey", std::uint64_t{id});
  event.add("ProcessId", id);
  event.add("ParentId", parent);
  event.add("ImageFileName", kAnsiText, program_of(id) + '\0');
  event.add("CommandLine", kUtf16Text, utf16_from_utf8(command_line + '\0'));
  return event;
}

TraceEvent describe_thread(std::uint32_t id, std::uint32_t process) {
  TraceEvent event = new_event(kThreadEvents, kRunning);
  event.process = process;
  event.thread = id;
  event.add("ProcessId", process);
  event.add("TThreadId", id);
  return event;
}

}  // namespace

TraceEvent describe_trace(BootClock::time_point start) {
  // The time since the start is measured on the boot clock and taken off the present date.
  const auto date = system_clock::now() - (BootClock::now() - start);
  TraceEvent event = new_event(kTraceEvents, 0);
  // Replaces the present time that `new_event` filled in.
  event.time = ticks_of(start);
  // These 256 bytes put the next fields at 256, 264 and 272, so the order of the calls matters.
  event.add("Machine", kBinary, std::string(256, '\0'));
  event.add("PerfFreq", std::int64_t{SystemTicks::period::den});
  event.add("StartTime", (floor<SystemTicks>(date.time_since_epoch()) + kUntil1970).count());
  event.add("ReservedFlags", std::uint32_t{1});
  event.add("BuffersLost", std::uint32_t{0});
  return event;
}

Result<std::vector<TraceEvent>> describe_processes() {
  std::vector<TraceEvent> events;
  for (const std::uint32_t process : TRY(process_ids())) {
    const auto parent = parent_of(process);
    const auto threads = thread_ids(process);
    if (!parent || !threads) continue;  // it has just ended
    events.push_back(describe_process(process, *parent));
    for (const std::uint32_t thread : *threads) events.push_back(describe_thread(thread, process));
  }
  return events;
}

}  // namespace platform
