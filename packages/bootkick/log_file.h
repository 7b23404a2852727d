#pragma once

#include <string_view>

namespace bootkick {

/// Appends a line with the local time to `Kestrix.Bootkick.log` beside the program. Nothing depends
/// on the log: a line that can't be written is lost.
void log_line(std::string_view text);

/// A line about the wait for an update.
void log_update(std::string_view text);

}  // namespace bootkick
