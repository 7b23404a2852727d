/*
 * Parses a package's full name and compares its family with the launcher's, ignoring case; an
 * unreadable name doesn't match.
 */
#include "hostwarden/trust/package_family.h"

#include "base/ignoring_case.h"
#include "platform/packages.h"

namespace hostwarden {

bool is_launcher_package(std::string_view full_name) {
  const auto name = platform::PackageName::parse(full_name);
  return name && equal_ignoring_case(name->family(), kPackageFamily);
}

}  // namespace hostwarden
