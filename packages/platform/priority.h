#pragma once

#include "platform/error.h"

namespace platform {

/// Gives the calling thread the lowest priority, for the processor and for the disk. There is no
/// way back for an ordinary user: let the thread end with its work.
Result<void> lower_priority();

}  // namespace platform
