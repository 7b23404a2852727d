#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

namespace hostwarden {

inline constexpr std::string_view kPackageFamily = "Kestrix.Kestrix_m4tz7qv1bw9xh";

/// Whether a folder below `WindowsApps`, named by a package's full name, is one of the launcher's.
bool is_launcher_package(std::string_view folder_name);

/// The folders with a folder for each installed version of each application. Most systems have one.
std::vector<std::filesystem::path> package_folders();

}  // namespace hostwarden
