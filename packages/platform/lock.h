// Locks between programs. Each lasts as long as its descriptor, and only the owner of the file can
// take it.
#pragma once

#include <chrono>
#include <filesystem>
#include <optional>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Waits until no other program has the lock on a file. Fails with `kTimeout` after `most`.
Result<void> wait_for_lock(const Descriptor& file, std::optional<std::chrono::milliseconds> most);

/// Opens a file, which is made if it is missing, as soon as no other program has its lock. Whoever
/// replaces the file has to hold the lock.
Result<Descriptor> lock_file(const std::filesystem::path& file,
                             std::optional<std::chrono::milliseconds> most = std::nullopt);

/// Waits until no other program has the lock on a folder.
Result<Descriptor> lock_folder(const std::filesystem::path& folder);
/// The same, but other users go without the lock: they can change nothing that it guards.
Result<Descriptor> lock_own_folder(const std::filesystem::path& folder);

}  // namespace platform
