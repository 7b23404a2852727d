// Memory that several processes see: `memory/NAME` in the machine folder.
#pragma once

#include <string_view>

#include "platform/error.h"

namespace platform {

/// Maps the first `size` bytes of memory that somebody made. Fails with `kAccessDenied` if it has
/// fewer: touching what lies behind its end would kill this process. So nobody may cut it off later
/// either: new memory of the name is a new file.
Result<void*> map_shared_memory(std::string_view name, std::size_t size);
void unmap_shared_memory(void* memory, std::size_t size);

}  // namespace platform
