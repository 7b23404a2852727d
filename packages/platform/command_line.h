// Command lines: words between blanks, in double quotes where they hold some.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// A word as it stands in a command line.
std::string quote_argument(std::string_view word);

std::vector<std::string> split_command_line(std::string_view line);

}  // namespace platform
