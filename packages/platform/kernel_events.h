// What the machine itself reports to traces.
#pragma once

#include "platform/system_time.h"
#include "platform/trace_file.h"

namespace platform {

inline constexpr TraceProvider kTraceEvents("68fdd900-4a3e-11d1-84f4-0000f80464e3");
inline constexpr TraceProvider kProcessEvents("3d6fa8d0-fe05-11d0-9dda-00c04fd7ba7c");
inline constexpr TraceProvider kThreadEvents("3d6fa8d1-fe05-11d0-9dda-00c04fd7ba7c");

/// In the flags of events of a 64-bit system.
inline constexpr std::uint16_t k64BitEvent = 0x40;

/// The first event of a trace. Besides much that nobody needs here, it tells how to read the times
/// of the events: how often a second the trace's clock ticks, i64 at 256; when the trace began, i64
/// at 264, in 100 ns since 1601; and which clock it is, u32 at 272, 1 for the one that never jumps.
/// The date is the right one by the machine's date of now, which somebody may have set meanwhile.
TraceEvent describe_trace(BootClock::time_point start = BootClock::now());

/// An event for each process that runs, and one for each of its threads.
Result<std::vector<TraceEvent>> describe_processes();

}  // namespace platform
