// Which file system a drive has: only NTFS can be indexed.
#pragma once

#include <expected>
#include <string>
#include <string_view>

namespace hostwarden {

enum class FilesystemKind { Ntfs, Fat32, ExFat, ReFs };

/// "NTFS"
std::string_view name(FilesystemKind kind);

/// Fails with the system's text, or with "Unknown filesystem found: ext4".
std::expected<FilesystemKind, std::string> detect_filesystem(char drive);

}  // namespace hostwarden
