#pragma once

#include "bootkick/command.h"
#include "bootkick/report.h"

namespace bootkick {

/// Waits for the old instance of the launcher to end, and then for a sign that its package has been
/// replaced. What goes wrong meanwhile is logged, and the wait goes on.
WaitReport wait_for_update(const Update& update, const std::string& application);

}  // namespace bootkick
