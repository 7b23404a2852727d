// The pipe on which the launcher asks the service for a sign of life, its version, or a helper.
#pragma once

#include "platform/event.h"

namespace hostwarden {

/// Serves clients until it is stopped. One that has asked by then gets its reply.
void run_control_server(const platform::Event& stop);

}  // namespace hostwarden
