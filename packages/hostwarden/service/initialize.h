// Putting the program in place as the service of this machine.
#pragma once

#include "hostwarden/service/error.h"

namespace hostwarden {

/// Stops the installed service, replaces its program by this one, and registers and starts it. What
/// fails leaves nothing behind, and the old service goes on. However it was interrupted, the
/// command can be given again.
ServiceResult<void> initialize_service();

}  // namespace hostwarden
