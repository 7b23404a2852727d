#pragma once

#include <string>

#include "hostwarden/logging/filter.h"
#include "log/event.h"

namespace hostwarden {

/// An event of this moment and thread, with those of its spans that the filter lets pass:
/// `2026-12-26T05:23:00.123456Z  INFO main ThreadId(01) scan{config=...}: hostwarden::mft: Ready`
std::string format_line(const logging::Event& event, const LogFilter& filter);

}  // namespace hostwarden
