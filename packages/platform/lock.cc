#include "platform/lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>

namespace platform {

Result<Descriptor> lock_file(const std::filesystem::path& file) {
  while (true) {
    Descriptor lock(open(file.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
    if (!lock) return last_failure();
    while (flock(lock.number(), LOCK_EX) != 0) {
      if (errno != EINTR) return last_failure();
    }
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
