#include "platform/backlog.h"

#include <sys/mman.h>

#include <cerrno>
#include <system_error>

namespace platform {

Backlog::Backlog(std::size_t most)
    : most_(most),
      memory_(static_cast<char*>(
          mmap(nullptr, most, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0))) {
  if (memory_ == MAP_FAILED) throw std::system_error(errno, std::generic_category(), "mmap");
}

Backlog::~Backlog() { munmap(memory_, most_); }

void Backlog::append(std::string_view bytes) {
  size_ += bytes.copy(memory_ + size_, most_ - size_);
}

void Backlog::release() {
  clear();
  madvise(memory_, most_, MADV_DONTNEED);
}

}  // namespace platform
