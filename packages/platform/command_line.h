// The one text with which a program is started. Programs split it into their arguments: blanks and
// tabs stand between them, except in double quotes; "" in quotes is one quote. Backslashes before a
// quote count: two stand for one, and one that is left over makes the quote an ordinary character.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// What the program finds, its own name first.
std::vector<std::string> split_command_line(std::string_view text);

}  // namespace platform
