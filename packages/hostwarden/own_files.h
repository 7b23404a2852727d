#pragma once

#include <expected>
#include <filesystem>

#include "base/error_chain.h"

namespace hostwarden {

/// Where the program keeps something of its own: where a variable of the environment says, or else
/// at this place in `LOCALAPPDATA/Kestrix`, or beside the program where there is no such variable.
std::expected<std::filesystem::path, ErrorChain> own_file(const char* variable,
                                                          const std::filesystem::path& place);

}  // namespace hostwarden
