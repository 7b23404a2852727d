// Memory that several processes see. `memory/NAME` in the machine folder leads to it: a link such
// as
// `/proc/PID/fd/N` to what `memfd_create` made, sealed against shrinking. So it is there as long as
// its maker, and none of it can go missing, neither cut off nor for want of room on a disk: whoever
// touched that would be killed.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/error.h"

namespace platform {

std::filesystem::path shared_memory_link(std::string_view name);

/// Maps the first `size` bytes. Fails with `kAccessDenied` where fewer are certain to stay. Takes
/// nothing from the heap.
Result<void*> map_shared_memory(const char* link, std::size_t size);
void unmap_shared_memory(void* memory, std::size_t size);

}  // namespace platform
