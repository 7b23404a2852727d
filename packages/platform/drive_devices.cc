#include "platform/drive_devices.h"

#include <fmt/format.h>

#include "platform/machine_folder.h"

namespace platform {

std::vector<DriveDevice> drive_devices() {
  std::vector<DriveDevice> devices;
  for (char letter = 'A'; letter <= 'Z'; ++letter) {
    std::error_code error;
    if (!std::filesystem::exists(drive_folder(letter), error)) continue;
    devices.push_back(
        {fmt::format("\\Device\\HarddiskVolume{}", letter - 'A' + 1), fmt::format("{}:", letter)});
  }
  return devices;
}

}  // namespace platform
