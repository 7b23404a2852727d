#include "platform/large_memory.h"

#include <sys/mman.h>
#include <memory>

namespace platform {

void prefer_large_pages(void* memory, std::size_t size) {
  constexpr std::size_t kLargePage = 2 << 20;
  // Only whole ones are worth it, and only they are this memory's alone.
  if (std::align(kLargePage, kLargePage, memory, size)) madvise(memory, size, MADV_HUGEPAGE);
}

}  // namespace platform
