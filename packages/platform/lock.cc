#include "platform/lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <thread>

namespace platform {

using std::chrono::milliseconds, std::chrono::steady_clock;

Result<void> wait_for_lock(const Descriptor& file, std::optional<milliseconds> most) {
  const auto end = steady_clock::now() + most.value_or(milliseconds(0));
  // The system has no waiting for a lock that ends by itself.
  while (flock(file.number(), most ? LOCK_EX | LOCK_NB : LOCK_EX) != 0) {
    if (errno == EINTR) continue;
    if (errno != EWOULDBLOCK) return last_failure();
    if (steady_clock::now() >= end) return failure(kTimeout);
    std::this_thread::sleep_for(milliseconds(1));
  }
  return {};
}

Result<Descriptor> lock_file(const std::filesystem::path& file, std::optional<milliseconds> most) {
  while (true) {
    Descriptor lock(open(file.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
    if (!lock) return last_failure();
    TRY(wait_for_lock(lock, most));
    struct stat status;
    if (fstat(lock.number(), &status) != 0) return last_failure();
    if (status.st_nlink != 0) return lock;  // else another has its name by now
  }
}

Result<Descriptor> lock_folder(const std::filesystem::path& folder) {
  // A file of its own, since everyone who may read a folder could lock that.
  return lock_file(folder / ".lock");
}

Result<Descriptor> lock_own_folder(const std::filesystem::path& folder) {
  auto lock = lock_folder(folder);
  if (!lock && lock.error().code == kAccessDenied) return Descriptor();
  return lock;
}

}  // namespace platform
