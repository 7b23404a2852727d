// Where a client wants files from.
#pragma once

#include <set>
#include <string>
#include <vector>

namespace hostwarden {

/// The paths as the index begins its own: `\\?\c:\work` becomes `C:\work`.
std::set<std::string> plain_paths(const std::set<std::string>& paths);

/// The drives that hold the paths, as far as they can be indexed.
std::vector<char> ntfs_volumes(const std::set<std::string>& plain_paths);

}  // namespace hostwarden
