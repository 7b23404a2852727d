// What this build is called.
#pragma once

#include <string_view>

namespace hostwarden {

constexpr std::string_view kProductVersion = "2.18.1.0";
constexpr std::string_view kFlavor = "Production";
constexpr std::string_view kProgramVersion = "0.1.0";

}  // namespace hostwarden
