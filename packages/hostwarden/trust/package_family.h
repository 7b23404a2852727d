#pragma once

#include <string_view>

namespace hostwarden {

inline constexpr std::string_view kPackageFamily = "Kestrix.Kestrix_m4tz7qv1bw9xh";

/// Whether a package is one of the launcher's, by its full name, which is that of its folder.
bool is_launcher_package(std::string_view full_name);

}  // namespace hostwarden
