// The helpers that the service starts for the launcher.
#pragma once

#include <cstdint>
#include <iterator>
#include <string_view>

namespace hostwarden {

enum class HelperKind : std::uint8_t { UiAccessHelper, NtfsScanner, Tracetap, Perfwatch, Sysknob };

struct HelperNames {
  std::string_view kind;
  std::string_view program;
  std::string_view in_refusals = {};  // of those that take no arguments
};

constexpr HelperNames kHelpers[] = {
    {"UiAccessHelper", "Kestrix.UIAccess.exe"},
    {"NtfsScanner", "Kestrix.Hostwarden.exe"},
    {"Tracetap", "Kestrix.Tracetap.exe", "tracetap"},
    {"Perfwatch", "Kestrix.Perfwatch.exe", "perfwatch"},
    {"Sysknob", "Kestrix.Sysknob.exe", "sysknob helper"},
};

constexpr int choice_count(HelperKind) { return std::size(kHelpers); }
constexpr const HelperNames& names(HelperKind kind) { return kHelpers[static_cast<int>(kind)]; }

}  // namespace hostwarden
