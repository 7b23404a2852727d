// Where other drives begin.
#pragma once

#include <string>

#include <absl/container/flat_hash_set.h>

#include "platform/descriptor.h"

namespace platform {

/// The paths, such as `./home`, that lead from a folder to whatever is mounted there, be it a part
/// of the same file system. Only to look at such a place can take for ever.
absl::flat_hash_set<std::string> mounts_below(const Descriptor& folder);

}  // namespace platform
