#pragma once

#include "bootkick/command.h"
#include "bootkick/report.h"

namespace bootkick {

/// Starts the launcher's program from its newest package. Where that fails, and after an update,
/// the system is asked to start it, again and again for five minutes.
LaunchReport launch(const Command& command);

}  // namespace bootkick
