// What the program does, by its first argument.
#pragma once

#include <expected>
#include <span>
#include <string>

#include "base/error_chain.h"

namespace hostwarden {

/// Runs one command to its end. Without a command, or with one it doesn't know, the program is the
/// service.
std::expected<void, ErrorChain> run_command(std::span<const std::string> arguments);

}  // namespace hostwarden
