#pragma once

#include <chrono>
#include <string>

#include "platform/descriptor.h"
#include "platform/error.h"

namespace platform {

/// Standard output for the caller alone: what anybody prints from now on goes to standard error.
Result<Descriptor> take_standard_output();

/// From now on, writing to a pipe that nobody reads any more fails. Else it would end this program.
void outlive_readers();

/// Writes a line, with its line feed, to standard error. Where a pipe stays full for that time it
/// is dropped, and the result is false: whoever should read there may never do so. A line of more
/// than 4 KB is cut.
bool write_error_line(std::string line, std::chrono::milliseconds patience);

}  // namespace platform
