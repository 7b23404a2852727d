// Putting the program in place as the service of this machine, and taking it away again.
#pragma once

#include "hostwarden/service/error.h"

namespace hostwarden {

/// Stops the installed service, replaces its program by this one, and registers and starts it.
/// After a failure, wherever it was, the command can be given again.
ServiceResult<void> initialize_service();

/// Stops the service and deletes the registration, not the program. A service that doesn't exist is
/// fine.
ServiceResult<void> uninstall_service();

}  // namespace hostwarden
