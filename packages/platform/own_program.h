// The program that runs.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "platform/error.h"

namespace platform {

/// What every program does first, however it was started. From then on 0, 1 and 2 are open: a file
/// would get such a number, and with it what is meant for people. Where nothing was open, reading
/// and writing still fail. So does writing more than the user's files may hold, which would end the
/// program.
void begin_program();

Result<std::filesystem::path> own_program();
/// Whether the program's file still stands there. An update removes it, or replaces it by another.
bool has_own_file();

/// Makes a copy that every user may start, or puts it in the place of an old one. It is whole and
/// on the disk when this returns.
Result<void> copy_own_program(const std::filesystem::path& copy);

/// The program's environment for another one, with these variables set anew: "NAME=value".
std::vector<std::string> environment_with(std::vector<std::string> variables);

/// The library that a function of this process comes from, without links in its path.
Result<std::filesystem::path> library_of(const void* function);

}  // namespace platform
