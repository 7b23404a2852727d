#pragma once

#include <filesystem>

namespace hostwarden {

/// Where the program keeps something of its own: where a variable of the environment says, or else
/// at this place in `Kestrix`, which is in the folder `LOCALAPPDATA`, or in the machine folder
/// where nobody has set that. It is never beside the program, whose folder goes with each update.
std::filesystem::path own_file(const char* variable, const std::filesystem::path& place);

}  // namespace hostwarden
