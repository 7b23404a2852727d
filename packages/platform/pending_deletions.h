// Files and folders that are in use and go at the next start of the machine.
#pragma once

#include <filesystem>

#include "platform/error.h"

namespace platform {

/// A folder is only deleted if it is empty by then, so what is in it has to come first.
Result<void> delete_at_next_start(const std::filesystem::path& path);
/// Takes a path off the list.
Result<void> keep_at_next_start(const std::filesystem::path& path);
/// At the start of the machine. What can't be deleted stays, and is no longer on the list.
Result<void> carry_out_deletions();

}  // namespace platform
