// What leaves the machine in a trace, and what doesn't.
#pragma once

#include <filesystem>

#include "helper/result.h"
#include "tracetap/sanitizer/stack_filter.h"

namespace tracetap {

/// The stack filter for a trace of the kernel; none where the trace doesn't tell enough for one.
std::optional<StackFilter> stack_filter_for(const std::filesystem::path& trace,
                                            std::uint32_t launcher);

/// Copies a trace without what is private, old or, with a filter, about others.
/// `since_ms` is in milliseconds since 1970; some seconds before it are kept too.
helper::Result<void> sanitize_trace(const std::filesystem::path& from,
                                    const std::filesystem::path& to, std::uint64_t since_ms,
                                    std::optional<StackFilter> stacks);

/// A moment half a minute before `since_ms`, in the time of a trace that has this header.
helper::Result<std::int64_t> oldest_time(const platform::TraceEvent& header,
                                         std::uint64_t since_ms);

}  // namespace tracetap
