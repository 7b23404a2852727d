#include "platform/shared_memory.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

#include "platform/descriptor.h"
#include "platform/machine_folder.h"

namespace platform {

std::filesystem::path shared_memory_link(std::string_view name) {
  return machine_folder() / "memory" / name;
}

Result<SharedMemory> map_shared_memory(const char* link, std::size_t size) {
  // What a dead maker left can lead to anything by now, and to open a pipe or device does
  // something.
  struct stat status;
  if (stat(link, &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode)) return failure(kAccessDenied);
  const Descriptor file(open(link, O_RDWR | O_NONBLOCK | O_CLOEXEC));
  if (!file || fstat(file.number(), &status) != 0) return last_failure();
  const int seals = fcntl(file.number(), F_GET_SEALS);
  if (seals < 0 || !(seals & F_SEAL_SHRINK) || static_cast<std::size_t>(status.st_size) < size) {
    return failure(kAccessDenied);
  }
  // To touch a hole in it would kill where no memory is left.
  if (fallocate(file.number(), 0, 0, static_cast<off_t>(size)) != 0) return last_failure();
  void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.number(), 0);
  if (memory == MAP_FAILED) return last_failure();
  return SharedMemory{memory, status.st_ino};
}

void unmap_shared_memory(void* memory, std::size_t size) { munmap(memory, size); }

std::uint64_t shared_memory_number(const char* link) {
  struct stat status;
  return stat(link, &status) == 0 ? status.st_ino : 0;
}

}  // namespace platform
