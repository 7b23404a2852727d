#include "platform/shared_memory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/files.h"
#include "platform/machine_folder.h"

namespace platform {

std::filesystem::path shared_memory_link(std::string_view name) {
  return machine_folder() / "memory" / name;
}

Result<void*> map_shared_memory(const char* link, std::size_t size) {
  // What a dead maker left can lead to anything by now, and to open a pipe or device does
  // something.
  struct stat status;
  if (stat(link, &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode)) return failure(kAccessDenied);
  const Descriptor file(open(link, O_RDWR | O_NONBLOCK | O_CLOEXEC));
  if (!file) return last_failure();
  const int seals = fcntl(file.number(), F_GET_SEALS);
  if (seals < 0 || !(seals & F_SEAL_SHRINK) || file_size(file) < size) {
    return failure(kAccessDenied);
  }
  void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  if (memory == MAP_FAILED) return last_failure();
  return memory;
}

void unmap_shared_memory(void* memory, std::size_t size) { munmap(memory, size); }

}  // namespace platform
