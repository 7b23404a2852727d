// For this process and those that it starts from now on.
#pragma once

#include <cstdint>

namespace platform {

/// Whoever asks for more gets none.
void limit_memory(std::uint64_t most_bytes);
/// A crash writes nothing to the disk.
void leave_no_core_files();

}  // namespace platform
