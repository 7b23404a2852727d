#pragma once

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Opens those of 0, 1 and 2 that this program was started without: a file would get the number,
/// and with it what is meant for people. Reading and writing there fail as before.
void open_standard_streams();

/// Standard output for the caller alone: what anybody prints from now on goes to standard error.
Result<Descriptor> take_standard_output();

}  // namespace platform
