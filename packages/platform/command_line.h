// The one text with which a program is started. Programs split it into their arguments: blanks and
// tabs stand between them, except in double quotes; "" in quotes is one quote. Backslashes before a
// quote count: two stand for one, and one that is left over makes the quote an ordinary character.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// A text as it must stand in an argument, in quotes or without. Some readers want another `quote`.
std::string escape(std::string_view text, bool in_quotes, std::string_view quote = "\\\"");

/// One argument as it must stand in the text, in quotes only where it needs them.
std::string quote_argument(std::string_view argument);

/// What the program finds, its own name first.
std::vector<std::string> split_command_line(std::string_view text);

}  // namespace platform
