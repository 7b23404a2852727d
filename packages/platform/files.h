// Files of this machine, which anybody may have put there.
#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Why the content of a file may be far away.
enum FileAttribute : std::uint32_t {
  kOffline = 0x1000,
  kRecallOnOpen = 0x40000,
  kUnpinned = 0x100000,
  kRecallOnDataAccess = 0x400000,
};

/// What the cloud provider noted of the file, in its extended attribute `user.kestrix.attributes`,
/// a number; 0 where nothing is noted.
Result<std::uint32_t> file_attributes(const std::filesystem::path& path);

/// Opens a plain file for reading. Others are refused: reading a pipe could take for ever. So is
/// one that somebody holds a lease on, who could keep us waiting.
Result<Descriptor> open_file(const std::filesystem::path& path);
/// Waits for whoever holds a lease on the file, as other readers do.
Result<Descriptor> open_file_patiently(const std::filesystem::path& path);

/// A whole plain file of up to `most` bytes. A link to one is refused as well.
Result<std::string> read_file(const std::filesystem::path& path, std::size_t most);
/// What the kernel tells in a file of `/proc`; nothing where the process has gone.
std::string read_kernel_file(const std::filesystem::path& path);

using Paths = std::vector<std::filesystem::path>;
/// What lies in a folder, in the order of the names.
Result<Paths> entries_of(const std::filesystem::path& folder);

/// When a file was made, or last changed where the file system doesn't know that.
std::chrono::system_clock::time_point creation_time(const std::filesystem::path& path);

std::uint64_t file_size(const Descriptor& file);
/// Leads to the open file, for libraries that ask for a path.
std::filesystem::path path_of(const Descriptor& file);

/// Reads up to `most` bytes; none at the end.
Result<std::size_t> read_some(const Descriptor& file, char* target, std::size_t most);
/// Reads `size` bytes, or fewer where the end comes before.
Result<std::size_t> read_fully(const Descriptor& file, char* target, std::size_t size);
Result<void> write_all(const Descriptor& file, std::string_view bytes);
Result<void> write_at(const Descriptor& file, std::string_view bytes, std::int64_t position);

}  // namespace platform
