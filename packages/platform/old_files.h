#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <string_view>

#include "platform/error.h"

namespace platform {

/// Removes those files and folders of a folder that nobody has changed for longer than `age`, if
/// `is_meant` answers for the name. Goes on after a failure, and returns the last.
Result<void> remove_old(const std::filesystem::path& folder, std::chrono::nanoseconds age,
                        const std::function<bool(std::string_view name)>& is_meant);

}  // namespace platform
