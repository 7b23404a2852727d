#include "hostwarden/scan/search_paths.h"

#include "hostwarden/index/filesystem_kind.h"
#include "hostwarden/scan/path_text.h"

namespace hostwarden {

std::set<std::string> plain_paths(const std::set<std::string>& paths) {
  std::set<std::string> plain;
  for (std::string path : paths) {
    if (path.starts_with(R"(\\?\)") || path.starts_with(R"(\\.\)")) path.erase(0, 4);
    if (path.size() > 1 && path[1] == ':') path[0] = to_capital(path[0]);
    plain.insert(std::move(path));
  }
  return plain;
}

std::vector<char> ntfs_volumes(const std::set<std::string>& plain_paths) {
  std::set<char> volumes;
  for (const std::string& path : plain_paths) {
    const bool has_drive = path.size() > 1 && path[0] >= 'A' && path[0] <= 'Z' && path[1] == ':';
    if (has_drive && detect_filesystem(path[0]) == FilesystemKind::Ntfs) volumes.insert(path[0]);
  }
  return {volumes.begin(), volumes.end()};
}

}  // namespace hostwarden
