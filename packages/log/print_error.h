#pragma once

#include <cstdio>

#include <fmt/format.h>

namespace logging {

/// A line on standard error. Whoever can't be told misses it: `fmt::print` would throw, and end the
/// program because a disk is full.
template <class... Arguments>
void print_error(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  const std::string line = fmt::format(text, std::forward<Arguments>(arguments)...) + '\n';
  std::fwrite(line.data(), 1, line.size(), stderr);
}

}  // namespace logging
