// The program that runs.
#pragma once

#include <filesystem>

#include "platform/error.h"

namespace platform {

Result<std::filesystem::path> own_program();

/// Makes a copy that every user may start, or puts it in the place of an old one. It is whole and
/// on the disk when this returns.
Result<void> copy_own_program(const std::filesystem::path& copy);

/// The library that a function of this process comes from, without links in its path.
Result<std::filesystem::path> library_of(const void* function);

}  // namespace platform
