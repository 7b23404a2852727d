#pragma once

#include "helper/trace_session.h"

namespace perfwatch {

/// Starts a trace of the machine's processes and of their network traffic. First stops what earlier
/// helpers left: sessions for the same launcher, and those whose launcher or helper is gone.
helper::Result<helper::TraceSession> start_kernel_session(pid_t host);

}  // namespace perfwatch
