/*
 * Finds out a drive's file system by looking up the system's name for it in a table. A place in
 * `kNames` is cast to a FilesystemKind and back, so both need the same order: "exFAT" at 2 is
 * ExFat.
 */
#include "hostwarden/index/filesystem_kind.h"

#include <algorithm>
#include <iterator>

#include "platform/volumes.h"

namespace hostwarden {
namespace {

constexpr std::string_view kNames[] = {"NTFS", "FAT32", "exFAT", "ReFS"};

}  // namespace

std::string_view name(FilesystemKind kind) { return kNames[static_cast<std::size_t>(kind)]; }

std::expected<FilesystemKind, std::string> detect_filesystem(char drive) {
  const auto system = platform::file_system(drive);
  if (!system) return std::unexpected(platform::with_result_code(system.error()));
  const auto known = std::ranges::find(kNames, *system);
  if (known == std::end(kNames)) {
    return std::unexpected("Unknown filesystem found: " + *system);
  }
  return static_cast<FilesystemKind>(known - kNames);
}

}  // namespace hostwarden
