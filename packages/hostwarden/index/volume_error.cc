#include "hostwarden/index/volume_error.h"

#include <fmt/format.h>

namespace hostwarden {

logging::ErrorChain VolumeError::chain() const {
  if (kind == Cancelled) return logging::ErrorChain("Cancelled");
  if (kind == InvalidVolumeData) return logging::ErrorChain("Invalid NTFS volume data");
  const std::string reason = platform::with_result_code(system);
  return logging::ErrorChain("Windows API error: " + reason, logging::ErrorChain(reason));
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
