#include "platform/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include <fmt/format.h>

namespace platform {
namespace {

Result<Descriptor> open_plain(const std::filesystem::path& path, int flags) {
  // The system would open the file whose name ends there.
  if (path.native().find('\0') != std::string::npos) return failure(kInvalidParameter);
  // Only looked at, since to open a pipe or a device does something.
  const Descriptor place(open(path.c_str(), O_PATH | O_CLOEXEC | (flags & O_NOFOLLOW)));
  struct stat status;
  if (!place || fstat(place.number(), &status) != 0) return last_failure();
  if (!S_ISREG(status.st_mode)) return failure(kAccessDenied);
  Descriptor file(open(path_of(place).c_str(), O_RDONLY | O_CLOEXEC | (flags & O_NONBLOCK)));
  if (!file) return last_failure();
  return file;
}

}  // namespace

Result<std::uint32_t> file_attributes(const std::filesystem::path& path) {
  char number[32] = {};
  if (getxattr(path.c_str(), "user.kestrix.attributes", number, sizeof number - 1) < 0) {
    if (errno == ENODATA || errno == ENOTSUP) return 0;
    return last_failure();
  }
  return static_cast<std::uint32_t>(std::strtoul(number, nullptr, 0));
}

Result<Descriptor> open_file(const std::filesystem::path& path) {
  return open_plain(path, O_NONBLOCK);
}

Result<Descriptor> open_file_patiently(const std::filesystem::path& path) {
  return open_plain(path, 0);
}

Result<std::string> read_file(const std::filesystem::path& path, std::size_t most) {
  const Descriptor file = TRY(open_plain(path, O_NOFOLLOW | O_NONBLOCK));
  const std::uint64_t size = file_size(file);
  if (size > most) return failure(kFileTooLarge);
  std::string content(size, '\0');
  // It may have been cut off meanwhile.
  content.resize(TRY(read_fully(file, content.data(), size)));
  return content;
}

std::string read_kernel_file(const std::filesystem::path& path) {
  const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  std::string content;
  char piece[4096];
  while (true) {
    // The process may go between the opening and the end, which is an error then.
    const auto count = read_some(file, piece, sizeof piece);
    if (!count) return {};
    if (*count == 0) return content;
    content.append(piece, *count);
  }
}

Result<Paths> entries_of(const std::filesystem::path& folder) {
  Paths entries;
  std::error_code error;
  // In a `for` over the folder the step to the next entry would throw.
  for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
       entry.increment(error)) {
    entries.push_back(entry->path());
  }
  if (error) return Failure(error_from(error.value()));
  std::ranges::sort(entries);
  return entries;
}

std::chrono::system_clock::time_point creation_time(const std::filesystem::path& path) {
  struct statx status = {};
  statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &status);
  const auto& time = status.stx_mask & STATX_BTIME ? status.stx_btime : status.stx_mtime;
  return std::chrono::sys_time(std::chrono::seconds(time.tv_sec) +
                               std::chrono::nanoseconds(time.tv_nsec));
}

std::uint64_t file_size(const Descriptor& file) {
  struct stat status {};
  fstat(file.number(), &status);
  return static_cast<std::uint64_t>(status.st_size);
}

std::filesystem::path path_of(const Descriptor& file) {
  return fmt::format("/proc/self/fd/{}", file.number());
}

Result<std::size_t> read_some(const Descriptor& file, char* target, std::size_t most) {
  while (true) {
    const ssize_t count = read(file.number(), target, most);
    if (count >= 0) return static_cast<std::size_t>(count);
    if (errno != EINTR) return last_failure();
  }
}

Result<std::size_t> read_fully(const Descriptor& file, char* target, std::size_t size) {
  std::size_t read = 0;
  while (read < size) {
    const std::size_t count = TRY(read_some(file, target + read, size - read));
    if (count == 0) break;
    read += count;
  }
  return read;
}

Result<void> write_all(const Descriptor& file, std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t count = write(file.number(), bytes.data(), bytes.size());
    if (count >= 0) {
      bytes.remove_prefix(static_cast<std::size_t>(count));
    } else if (errno != EINTR) {
      return last_failure();
    }
  }
  return {};
}

Result<void> write_at(const Descriptor& file, std::string_view bytes, std::int64_t position) {
  while (!bytes.empty()) {
    const ssize_t count = pwrite(file.number(), bytes.data(), bytes.size(), position);
    if (count >= 0) {
      bytes.remove_prefix(static_cast<std::size_t>(count));
      position += count;
    } else if (errno != EINTR) {
      return last_failure();
    }
  }
  return {};
}

}  // namespace platform
