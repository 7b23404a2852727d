/*
 * Matches the mount ID of a folder against the parent IDs in the kernel's list, so that only
 * mounts directly on the folder's own mount count, then cuts the folder's path off each mount
 * point.
 */
#include "platform/volumes/mounts.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "platform/files.h"

namespace platform {
namespace {

/// The kernel writes blanks, line feeds and backslashes as `\040`.
std::string without_escapes(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\\' && i + 3 < text.size()) {
      // `\040` gives 0 * 64 + 4 * 8 + 0 = 32, a blank.
      plain +=
          static_cast<char>((text[i + 1] - '0') * 64 + (text[i + 2] - '0') * 8 + text[i + 3] - '0');
      i += 3;
    } else {
      plain += text[i];
    }
  }
  return plain;
}

}  // namespace

absl::flat_hash_set<std::string> mounts_below(const Descriptor& folder) {
  absl::flat_hash_set<std::string> mounts;
  struct statx own = {};
  if (statx(folder.number(), "", AT_EMPTY_PATH, STATX_MNT_ID, &own) != 0) return mounts;
  std::error_code error;
  std::string path = std::filesystem::read_symlink(path_of(folder), error);
  // Without the slash, `/data` would also match `/database`.
  if (!path.ends_with('/')) path += '/';

  std::ifstream list("/proc/self/mountinfo");
  for (std::string line; std::getline(list, line);) {
    std::uint64_t id, above;
    std::string device, root, place;
    std::istringstream(line) >> id >> above >> device >> root >> place;
    place = without_escapes(place);
    // Others can have the same path, and lie hidden below what was mounted later.
    if (above == own.stx_mnt_id && place.starts_with(path)) {
      // Below `/data/`, `/data/home` becomes `./home`, the form in which the tree's reader, which
      // starts at `.`, looks paths up.
      mounts.insert("./" + place.substr(path.size()));
    }
  }
  return mounts;
}

}  // namespace platform
