#pragma once

#include "platform/error.h"

namespace platform {

/// Lets others go first, at the processor and at the disk: `niceness` goes up to 19. There is no
/// way back for an ordinary user: let the thread end with its work.
Result<void> lower_priority(int niceness);

}  // namespace platform
