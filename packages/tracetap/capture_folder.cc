#include "tracetap/capture_folder.h"

#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>

#include <fmt/format.h>

#include "log/event.h"

namespace tracetap {
namespace {

namespace fs = std::filesystem;
using helper::attempt, helper::because, helper::Failure, helper::Result;

platform::Result<void> copy(const platform::Descriptor& from, const fs::path& to) {
  // Nothing can be there yet, unless the user wants us to write elsewhere, or to wait for ever.
  const platform::Descriptor file(open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
  if (!file) return platform::last_failure();
  ssize_t count;
  do {
    count = sendfile(file.number(), from.number(), nullptr, 1 << 20);
  } while (count > 0);
  if (count < 0) return platform::last_failure();
  return {};
}

Result<void> copy_all(std::span<const CaptureFile> files, const fs::path& folder) {
  for (const CaptureFile& file : files) TRY(attempt(copy(file.content, folder / file.name)));
  return {};
}

}  // namespace

Result<void> write_capture(std::span<const CaptureFile> files, const fs::path& folder,
                           const platform::Account& user) {
  const auto acting = TRY(attempt(platform::ActingAs::begin(user), "impersonate the pipe server"));
  if (mkdir(folder.c_str(), 0777) != 0) {
    return Failure(because(platform::last_error(), "create capture directory as the host user"));
  }
  auto copied = copy_all(files, folder);
  if (copied) return {};
  std::error_code error;
  if (fs::remove_all(folder, error); error) {
    logging::warn("tracetap::files",
                  fmt::format("Could not remove the failed capture as the host user: {}",
                              because(platform::error_from(error.value())).text()));
  }
  return copied;
}

}  // namespace tracetap
