// The events that a recording holds, by who reports them and their opcodes.
#pragma once

#include "platform/kernel_events.h"

namespace tracetap {

using platform::kProcessEvents, platform::kThreadEvents, platform::kTraceEvents;
using platform::TraceProvider;

inline constexpr TraceProvider kConfigurationEvents("01853a65-418f-4f36-aefc-dc0f1d2fd235");
inline constexpr TraceProvider kStackEvents("def2fe46-7bd6-4b80-bd94-f57fe20d0ce3");
inline constexpr TraceProvider kSampleEvents("ce1dbfb4-137e-4da6-87b0-3f59aa102cbc");
inline constexpr TraceProvider kDiskEvents("3d6fa8d4-fe05-11d0-9dda-00c04fd7ba7c");
inline constexpr TraceProvider kImageEvents("2cb15d1d-5fc1-11d2-abe1-00a0c911f518");
inline constexpr TraceProvider kJavaScriptEvents("57277741-3638-4a4b-bdba-0ac6e45da56c");
inline constexpr TraceProvider kRuntimeEvents("e13c0d23-ccbc-4e12-931b-d9cc2eee27e4");
inline constexpr TraceProvider kRundownEvents("a669021c-c450-4609-a035-5af59af4df18");

enum Opcode : std::uint8_t {
  // Processes and threads: starting, ending, or there when the trace began or ended.
  kFirstOfLife = 1,
  kLastOfLife = 4,
  // Threads
  kContextSwitch = 36,
  kReadyThread = 50,
  kThreadName = 72,
  // Samples
  kCpuSample = 46,
  // Stacks
  kStack = 32,
  // Disks: reads, writes and flushes, and their beginnings
  kFirstOfDisk = 10,
  kLastOfDisk = 15,
  // The trace itself
  kTraceHeader = 0,
  kTraceExtension = 80,
};

/// Whether an event tells of the life of a process or thread.
inline bool is_about_life(const platform::TraceEvent& event) {
  return event.opcode >= kFirstOfLife && event.opcode <= kLastOfLife;
}

}  // namespace tracetap
