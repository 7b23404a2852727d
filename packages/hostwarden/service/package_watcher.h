// The service follows the application that it belongs to: a new version brings a new service, and
// with the last version the service goes.
#pragma once

#include "platform/event.h"

namespace hostwarden {

/// While a service is replaced nobody watches. This variable tells the new one since when, as a
/// number of nanoseconds since 1970: the old service hands it to `initialize`, which starts the new
/// one.
constexpr const char* kUnwatchedSince = "KESTRIX_UNWATCHED_SINCE";

/// Watches the folder of installed packages until `stop` is set, or sets it when the folder has
/// gone. Returns at once where there is none.
void watch_packages(platform::Event& stop);

}  // namespace hostwarden
