// The folder that holds all state of the system that outlives a process. `KESTRIX_MACHINE` names
// it; without the variable it is /var/lib/kestrix for root and ~/.local/state/kestrix for others.
#pragma once

#include <filesystem>

#include "platform/error.h"

namespace platform {

/// An absolute path.
std::filesystem::path machine_folder();

/// A folder in it, made if it is missing.
Result<std::filesystem::path> machine_folder(std::string_view name);

/// The folder that `C:\` leads to: `drives/C`, or the root where nobody set up `drives`.
std::filesystem::path drive_folder(char letter);

}  // namespace platform
