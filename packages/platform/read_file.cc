#include "platform/read_file.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cerrno>

#include "platform/descriptor.h"

namespace platform {

constexpr std::uint32_t kFileTooLarge = 223;

Result<std::string> read_file(const std::filesystem::path& path, std::size_t most) {
  // Opening a pipe would otherwise wait for its writer.
  const Descriptor file(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
  struct stat status;
  if (!file || fstat(file.number(), &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode)) return failure(kAccessDenied);
  const auto size = static_cast<std::size_t>(status.st_size);
  if (size > most) return failure(kFileTooLarge);

  std::string content(size, '\0');
  std::size_t length = 0;
  while (length < size) {
    const ssize_t count = ::read(file.number(), &content[length], size - length);
    if (count < 0) return last_failure();
    if (count == 0) break;  // it was cut off meanwhile
    length += static_cast<std::size_t>(count);
  }
  content.resize(length);
  return content;
}

std::string read_kernel_file(const std::filesystem::path& path) {
  const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  std::string content;
  char piece[4096];
  // The process may go between the opening and the end, which is an error then.
  for (ssize_t count; (count = ::read(file.number(), piece, sizeof piece)) != 0;) {
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return {};
    content.append(piece, static_cast<std::size_t>(count));
  }
  return content;
}

}  // namespace platform
