// The command `usn-read`: shows what happens to the files of a drive.
#pragma once

#include <cstdint>
#include <expected>
#include <optional>
#include <span>
#include <string>

#include "base/error_chain.h"

namespace hostwarden {

struct UsnReadOptions {
  char drive = 'C';                      // a capital
  std::optional<std::int64_t> from_usn;  // instead of where the saved index ends
  bool watch = false;
};

/// What can't be understood is passed over.
UsnReadOptions parse_usn_read_options(std::span<const std::string> arguments);

/// Prints a line for each change, once or for ever.
std::expected<void, ErrorChain> usn_read(const UsnReadOptions& options);

}  // namespace hostwarden
