/*
 * Logs a warning for each of the first 20 damaged folders of a volume and one more with the number
 * of the others, so the log stays short. For 25 folders that makes 21 warnings, the last saying 5.
 */
#include "hostwarden/index/damaged_folders.h"

#include <ranges>

#include "hostwarden/logging/targets.h"
#include "log/event.h"

namespace hostwarden {

constexpr std::size_t kNamedFolders = 20;  // a dying disk has thousands

void log_damaged_folders(const platform::Volume& volume) {
  const auto& folders = volume.damaged_folders();
  for (const auto& [path, error] : folders | std::views::take(kNamedFolders)) {
    logging::warn(
        kIndexLog, "Skipped damaged folder",
        {{"path", path.native()}, {"error", logging::Shown(platform::with_os_error(error))}});
  }
  if (folders.size() > kNamedFolders) {
    logging::warn(kIndexLog, "Skipped more damaged folders",
                  {{"folders", folders.size() - kNamedFolders}});
  }
}

}  // namespace hostwarden
