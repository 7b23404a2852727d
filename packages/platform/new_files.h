// Making files and folders.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// From now on nobody but its owner may write to what this program makes.
void protect_new_files();

// These fail with `kAlreadyExists` where anything has the name, be it a link.

/// For writing.
Result<Descriptor> create_file(const std::filesystem::path& path);
/// With the content of an open file, from where that one stands.
Result<void> copy_file(const Descriptor& from, const std::filesystem::path& to);
Result<void> make_folder(const std::filesystem::path& path);
/// Only its owner can open it, or anything in it.
Result<void> make_private_folder(const std::filesystem::path& path);

/// Opens a plain file, which is made if it is missing, so that all that is written goes to its end.
/// Others are refused: writing to a pipe could take for ever.
Result<Descriptor> open_to_append(const std::filesystem::path& path);

enum class Readers { Owner, Everyone };

/// Puts a new file in the place of an old one, whose readers keep it. Only for whoever has the lock
/// on the file or its folder. Whenever the program is killed, one of the two is there, and whole.
Result<Descriptor> replace_file(const std::filesystem::path& path, std::string_view content,
                                Readers readers = Readers::Owner);

}  // namespace platform
