#include "platform/new_files.h"

#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>

#include <cstdio>

#include "platform/files.h"

namespace platform {
namespace {

Result<Descriptor> open_for_writing(const std::filesystem::path& path, int flags, mode_t mode) {
  Descriptor file(open(path.c_str(), O_CREAT | O_CLOEXEC | flags, mode));
  if (!file) return last_failure();
  return file;
}

Result<void> make_folder(const std::filesystem::path& path, mode_t mode) {
  if (mkdir(path.c_str(), mode) != 0) return last_failure();
  return {};
}

}  // namespace

void protect_new_files() { umask(022); }

Result<Descriptor> create_file(const std::filesystem::path& path) {
  return open_for_writing(path, O_WRONLY | O_EXCL, 0666);
}

Result<void> copy_file(const Descriptor& from, const std::filesystem::path& to) {
  const Descriptor file = TRY(create_file(to));
  ssize_t count;
  do {
    count = sendfile(file.number(), from.number(), nullptr, 1 << 20);
  } while (count > 0);
  if (count < 0) return last_failure();
  return {};
}

Result<void> make_folder(const std::filesystem::path& path) { return make_folder(path, 0777); }

Result<void> make_private_folder(const std::filesystem::path& path) {
  return make_folder(path, 0700);
}

Result<Descriptor> open_to_append(const std::filesystem::path& path) {
  struct stat status;
  if (stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) return failure(kAccessDenied);
  return open_for_writing(path, O_WRONLY | O_APPEND | O_NONBLOCK, 0666);
}

Result<Descriptor> replace_file(const std::filesystem::path& path, std::string_view content,
                                Readers readers) {
  const std::filesystem::path fresh = path.native() + ".new";
  Descriptor file = TRY(open_for_writing(fresh, O_RDWR | O_TRUNC, 0600));
  Result<void> written = write_at(file, content, 0);
  const mode_t mode = readers == Readers::Everyone ? 0644 : 0600;
  if (written && (fchmod(file.number(), mode) != 0 || rename(fresh.c_str(), path.c_str()) != 0)) {
    written = last_failure();
  }
  if (written) return file;
  unlink(fresh.c_str());  // a full disk needs the room
  return Failure(written.error());
}

}  // namespace platform
