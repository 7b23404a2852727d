#pragma once

#include <string_view>

namespace hostwarden {

inline constexpr std::string_view kPackageFamily = "Kestrix.Kestrix_m4tz7qv1bw9xh";

/// Whether a folder below `WindowsApps`, named by a package's full name, is one of the launcher's.
bool is_launcher_package(std::string_view folder_name);

}  // namespace hostwarden
