#include "platform/kernel_events.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>

#include <fmt/format.h>

#include "base/utf16.h"
#include "platform/process.h"

namespace platform {
namespace {

using namespace std::chrono;

using Ticks = duration<std::int64_t, std::ratio<1, 10'000'000>>;

constexpr std::uint8_t kRunning = 3;  // rather than starting or ending
constexpr std::size_t kLongestCommandLine = 32'766;

TraceEvent new_event(const TraceProvider& provider, std::uint8_t opcode) {
  return {.provider = provider,
          .version = 3,
          .opcode = opcode,
          .flags = k64BitEvent,
          .time = duration_cast<Ticks>(steady_clock::now().time_since_epoch()).count()};
}

/// A file that `/proc` has about a process; empty where the process has ended.
std::string read_about(std::uint32_t process, const char* what) {
  std::ifstream file(fmt::format("/proc/{}/{}", process, what));
  return {std::istreambuf_iterator<char>(file), {}};
}

TraceEvent describe_process(std::uint32_t id, std::uint32_t parent) {
  const std::string name = read_about(id, "comm");
  std::string command_line = read_about(id, "cmdline").substr(0, kLongestCommandLine);
  std::replace(command_line.begin(), command_line.end(), '\0', ' ');

  TraceEvent event = new_event(kProcessEvents, kRunning);
  event.process = id;
  event.add("UniqueProcessKey", std::uint64_t{id});
  event.add("ProcessId", id);
  event.add("ParentId", parent);
  event.add("ImageFileName", kAnsiText, name.substr(0, name.find('\n')) + '\0');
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

TraceEvent describe_trace() {
  constexpr Ticks kUntil1970 = seconds(11'644'473'600);
  const auto now = duration_cast<Ticks>(system_clock::now().time_since_epoch());
  TraceEvent event = new_event(kTraceEvents, 0);
  event.add("Machine", kBinary, std::string(256, '\0'));
  event.add("PerfFreq", std::int64_t{Ticks::period::den});
  event.add("StartTime", (now + kUntil1970).count());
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
