#pragma once

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Standard output for the caller alone: what anybody prints from now on goes to standard error.
Result<Descriptor> take_standard_output();

}  // namespace platform
