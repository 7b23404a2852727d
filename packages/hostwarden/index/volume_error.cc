#include "hostwarden/index/volume_error.h"

#include <fmt/format.h>

namespace hostwarden {

std::string VolumeError::text() const {
  switch (kind) {
    case Windows:
      return "Windows API error: " + platform::with_result_code(system);
    case InvalidVolumeData:
      return "Invalid NTFS volume data";
    case Cancelled:
      return "Cancelled";
  }
  return {};
}

std::string VolumeError::debug_text() const {
  switch (kind) {
    case Windows:
      return fmt::format("Windows({})", platform::with_result_code(system));
    case InvalidVolumeData:
      return "InvalidVolumeData";
    case Cancelled:
      return "Cancelled";
  }
  return {};
}

}  // namespace hostwarden
