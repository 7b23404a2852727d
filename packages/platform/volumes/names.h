// Names of files between this machine and the system that the programs know. That system's names
// are UTF-16 and have no backslashes, colons, `*?"<>|` or control characters. Each byte that can't
// stand in one becomes the character U+F000 + byte.
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::u16string system_name(std::string_view machine_name);

/// From a name in UTF-8. Texts that no machine name leads to come back as they are.
std::string machine_name(std::string_view system_name);

}  // namespace platform
