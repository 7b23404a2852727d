#pragma once

#include <string>
#include <vector>

namespace platform {

/// Two names of one drive: the system's own, which its events tell, and the one that users know.
struct DriveDevice {
  std::string device;  // "\Device\HarddiskVolume3"
  std::string drive;   // "C:"
};

/// For each drive of the machine, in the order of their letters.
std::vector<DriveDevice> drive_devices();

}  // namespace platform
