#pragma once

#include "platform/trace_file.h"

namespace tracetap {

/// Takes out of an event what is private: command lines and other free texts, folders in paths and
/// names of users. False for an event that isn't understood well enough for that: it must not go
/// out.
[[nodiscard]] bool redact(platform::TraceEvent& event);

}  // namespace tracetap
