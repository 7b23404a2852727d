#include "platform/shared_memory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/descriptor.h"
#include "platform/machine_folder.h"

namespace platform {

Result<void*> map_shared_memory(std::string_view name, std::size_t size) {
  const auto path = machine_folder() / "memory" / name;
  const Descriptor file(open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
  struct stat status;
  if (!file || fstat(file.number(), &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode) || static_cast<std::size_t>(status.st_size) < size) {
    return failure(kAccessDenied);
  }
  void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  if (memory == MAP_FAILED) return last_failure();
  return memory;
}

void unmap_shared_memory(void* memory, std::size_t size) { munmap(memory, size); }

}  // namespace platform
