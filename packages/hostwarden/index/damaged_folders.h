#pragma once

#include "platform/volumes.h"

namespace hostwarden {

/// What is in them is in no list.
void log_damaged_folders(const platform::Volume& volume);

}  // namespace hostwarden
