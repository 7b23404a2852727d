// Memory that several processes see. `memory/NAME` in the machine folder is a link to it, such as
// `/proc/PID/fd/N`. Its maker got it from `memfd_create` and sealed it against shrinking. So it
// goes with its maker, and until then no part of it can be cut off, or be missing because a disk is
// full: touching such a part would kill a process.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/error.h"

namespace platform {

std::filesystem::path shared_memory_link(std::string_view name);

/// Maps the first `size` bytes. Fails with `kAccessDenied` where there are fewer, or could be.
/// Takes nothing from the heap.
Result<void*> map_shared_memory(const char* link, std::size_t size);
void unmap_shared_memory(void* memory, std::size_t size);

}  // namespace platform
