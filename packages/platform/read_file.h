#pragma once

#include <filesystem>
#include <string>

#include "platform/error.h"

namespace platform {

/// A whole file that anybody may have put there: links, pipes and whatever else is no plain file
/// are refused, and so is one of more than `most` bytes.
Result<std::string> read_file(const std::filesystem::path& path, std::size_t most);

/// What the kernel tells in a file of `/proc`; nothing where the process has gone.
std::string read_kernel_file(const std::filesystem::path& path);

}  // namespace platform
