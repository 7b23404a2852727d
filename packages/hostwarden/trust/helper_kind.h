// The helpers that the service starts for the launcher.
#pragma once

#include <cstdint>
#include <string_view>

namespace hostwarden {

enum class HelperKind : std::uint8_t { UiAccessHelper, NtfsScanner, Tracetap, Perfwatch, Sysknob };

constexpr int choice_count(HelperKind) { return 5; }

constexpr std::string_view name(HelperKind kind) {
  constexpr std::string_view kNames[] = {"UiAccessHelper", "NtfsScanner", "Tracetap", "Perfwatch",
                                         "Sysknob"};
  return kNames[static_cast<int>(kind)];
}

}  // namespace hostwarden
