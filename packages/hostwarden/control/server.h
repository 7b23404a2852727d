// The pipe on which the launcher asks the service for a sign of life, its version, or a helper.
#pragma once

#include "platform/event.h"

namespace hostwarden {

inline constexpr std::string_view kControlPipe = "kestrix-hostwarden-Production";

/// Serves one client after the other until it is stopped. A client that is being served gets its
/// reply; one that has not asked yet doesn't.
void run_control_server(const platform::Event& stop);

}  // namespace hostwarden
