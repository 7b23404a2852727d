// What this build is called. Other flavours can stand beside it on a machine: whatever the system
// or a peer knows it by names the flavour, too.
#pragma once

#include <string_view>

namespace hostwarden {

inline constexpr std::string_view kProductVersion = "2.18.1.0";
inline constexpr std::string_view kFlavor = "Production";
inline constexpr std::string_view kProgramVersion = "0.1.0";

inline constexpr std::string_view kServiceName = "kestrix-hostwarden-Production";
inline constexpr std::string_view kServiceTitle = "Kestrix Hostwarden (Production)";
inline constexpr std::string_view kServiceFolder = "Kestrix-Hostwarden-Production";
inline constexpr std::string_view kControlPipe = kServiceName;
inline constexpr std::string_view kScannerPipe = "kestrix-ntfs-scanner-Production";
/// The service that the scanner was before it became a part of this one.
inline constexpr std::string_view kLegacyService = kScannerPipe;

}  // namespace hostwarden
