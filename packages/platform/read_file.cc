#include "platform/read_file.h"

#include <fcntl.h>
#include <sys/stat.h>

#include "platform/descriptor.h"

namespace platform {

constexpr std::uint32_t kFileTooLarge = 223;

Result<std::string> read_file(const std::filesystem::path& path, std::size_t most) {
  // Opening a pipe would otherwise wait for its writer.
  const Descriptor file(open(path.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
  struct stat status;
  if (!file || fstat(file.number(), &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode)) return failure(kAccessDenied);

  std::string content;
  while (content.size() <= most) {
    constexpr std::size_t kStep = 1 << 16;
    const std::size_t before = content.size();
    content.resize(before + kStep);
    const ssize_t count = ::read(file.number(), &content[before], kStep);
    if (count < 0) return last_failure();
    content.resize(before + static_cast<std::size_t>(count));
    if (count == 0) return content;
  }
  return failure(kFileTooLarge);
}

}  // namespace platform
