#include "platform/replace_file.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <cerrno>
#include <cstdio>

namespace platform {

Result<Descriptor> lock_folder(const std::filesystem::path& folder) {
  // A file of its own, since everyone who may read a folder could lock that.
  const std::filesystem::path file = folder / ".lock";
  Descriptor lock(open(file.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
  if (!lock) return last_failure();
  while (flock(lock.number(), LOCK_EX) != 0) {
    if (errno != EINTR) return last_failure();
  }
  return lock;
}

Result<Descriptor> lock_own_folder(const std::filesystem::path& folder) {
  auto lock = lock_folder(folder);
  if (!lock && lock.error().code == kAccessDenied) return Descriptor();
  return lock;
}

Result<void> write_at(const Descriptor& file, std::string_view bytes, std::int64_t position) {
  while (!bytes.empty()) {
    const ssize_t count = pwrite(file.number(), bytes.data(), bytes.size(), position);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return last_failure();
    bytes.remove_prefix(count);
    position += count;
  }
  return {};
}

Result<Descriptor> replace_file(const std::filesystem::path& path, std::string_view content) {
  const std::filesystem::path fresh = path.native() + ".new";
  Descriptor file(open(fresh.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
  if (!file) return last_failure();
  Result<void> written = write_at(file, content, 0);
  if (written && rename(fresh.c_str(), path.c_str()) != 0) written = last_failure();
  if (written) return file;
  unlink(fresh.c_str());  // a full disk needs the room
  return Failure(written.error());
}

}  // namespace platform
