/*
 * Maps whole files for reading. A mapping outlives the descriptor it was made from, so `open` can
 * let its own go; the destructor gives the memory back.
 */
#include "platform/mapped_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

namespace platform {

Result<MappedFile> MappedFile::open(const std::filesystem::path& path) {
  const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (!file) return last_failure();
  return map(file);
}

Result<MappedFile> MappedFile::map(const Descriptor& file) {
  struct stat status;
  if (fstat(file.number(), &status) != 0) return last_failure();
  const auto size = static_cast<std::size_t>(status.st_size);
  // The system refuses to map zero bytes, so an empty file becomes an object without a mapping,
  // which the destructor passes over.
  if (size == 0) return MappedFile();
  void* const bytes = mmap(nullptr, size, PROT_READ, MAP_SHARED | MAP_POPULATE, file.number(), 0);
  if (bytes == MAP_FAILED) return last_failure();
  return MappedFile({static_cast<const char*>(bytes), size});
}

MappedFile::~MappedFile() {
  if (!bytes_.empty()) munmap(const_cast<char*>(bytes_.data()), bytes_.size());
}

}  // namespace platform
