// The thread that looks after one terminal.
#pragma once

#include <memory>

#include "node-binding/thread_safe_function.h"
#include "platform/terminal.h"
#include "proctool/terminal/session.h"

namespace proctool {

/// Starts the thread. It ends when the host has been told the exit code, and either the last
/// program has left the terminal or the session is closed.
platform::Result<void> start_pump(std::shared_ptr<Session> session,
                                  std::shared_ptr<platform::Terminal> terminal,
                                  binding::ThreadSafeFunction on_event);

}  // namespace proctool
