#pragma once

#include <string>

#include "log/event.h"

namespace hostwarden {

/// An event of this moment and thread, as it stands in the log:
/// "2026-12-26T05:23:00.123456Z  INFO main ThreadId(01) hostwarden::logging: Ready
/// path=\"C:\\\\a\""
std::string format_line(const logging::Event& event);

}  // namespace hostwarden
