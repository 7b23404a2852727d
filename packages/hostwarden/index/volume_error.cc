#include "hostwarden/index/volume_error.h"

#include <fmt/format.h>

namespace hostwarden {

ErrorChain VolumeError::chain() const {
  if (kind == Cancelled) return ErrorChain("Cancelled");
  if (kind == InvalidVolumeData) return ErrorChain("Invalid NTFS volume data");
  const std::string reason = platform::with_result_code(system);
  return ErrorChain("Windows API error: " + reason, ErrorChain(reason));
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
