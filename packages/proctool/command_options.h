// The command that the host's options describe, for children and terminals alike.
#pragma once

#include "node-binding/record.h"
#include "proctool/launch/launch.h"

namespace proctool {

/// Reads the first four options.
binding::Result<Command> read_command(const binding::Record& options);

}  // namespace proctool
