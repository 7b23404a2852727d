// The parts of the program, as the log names them: `HOSTWARDEN_LOG` can give each its own level.
#pragma once

#include <string_view>

namespace hostwarden {

inline constexpr std::string_view kProgramLog = "hostwarden";
inline constexpr std::string_view kControlLog = "hostwarden::control";
inline constexpr std::string_view kIndexLog = "hostwarden::mft";
inline constexpr std::string_view kScannerLog = "hostwarden::scanner";
inline constexpr std::string_view kServiceLog = "hostwarden::service";

}  // namespace hostwarden
