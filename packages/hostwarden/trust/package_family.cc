#include "hostwarden/trust/package_family.h"

#include <cstdlib>

#include "base/ignoring_case.h"
#include "platform/packages.h"

namespace hostwarden {

bool is_launcher_package(std::string_view folder_name) {
  const auto name = platform::PackageName::parse(folder_name);
  return name && equal_ignoring_case(name->family(), kPackageFamily);
}

std::vector<std::filesystem::path> package_folders() {
  std::vector<std::filesystem::path> folders;
  for (const char* variable : {"ProgramW6432", "ProgramFiles"}) {
    if (const char* const folder = std::getenv(variable)) {
      folders.push_back(std::filesystem::path(folder) / "WindowsApps");
    }
  }
  return folders;
}

}  // namespace hostwarden
