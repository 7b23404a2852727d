#pragma once

#include "hostwarden/service/error.h"

namespace hostwarden {

/// Runs this process as the service, until it is asked to stop. Fails where the service manager
/// didn't start it.
ServiceResult<void> run_service();

}  // namespace hostwarden
