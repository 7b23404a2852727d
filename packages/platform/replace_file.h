// Files that several programs read and replace.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Waits until no other program has the lock on a folder. It lasts as long as the descriptor. Only
/// the folder's owner can take it.
Result<Descriptor> lock_folder(const std::filesystem::path& folder);
/// The same, but other users go without the lock: they can change nothing that it guards.
Result<Descriptor> lock_own_folder(const std::filesystem::path& folder);

Result<void> write_at(const Descriptor& file, std::string_view bytes, std::int64_t position);

/// Puts a new file in the place of an old one, whose readers keep it. Only for the owner of the
/// lock on the folder. Whenever the program is killed, one of the two is there, and whole.
Result<Descriptor> replace_file(const std::filesystem::path& path, std::string_view content);

}  // namespace platform
