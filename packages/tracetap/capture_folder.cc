#include "tracetap/capture_folder.h"

#include <fmt/format.h>

#include "log/event.h"
#include "platform/new_files.h"

namespace tracetap {
namespace {

namespace fs = std::filesystem;
using helper::attempt, helper::because, helper::Result;

Result<void> copy_all(std::span<const CaptureFile> files, const fs::path& folder) {
  for (const CaptureFile& file : files) {
    // Nothing can be there yet, unless the user wants us to write elsewhere, or to wait for ever.
    TRY(attempt(platform::copy_file(file.content, folder / file.name)));
  }
  return {};
}

}  // namespace

Result<void> write_capture(std::span<const CaptureFile> files, const fs::path& folder,
                           const platform::Account& user) {
  constexpr const char* kDeed = "create capture directory as the host user";
  // The system would make the folder whose name ends there.
  if (folder.native().contains('\0')) {
    return helper::Failure(because({platform::kInvalidParameter}, kDeed));
  }
  const auto acting = TRY(attempt(platform::ActingAs::begin(user), "impersonate the pipe server"));
  TRY(attempt(platform::make_folder(folder), kDeed));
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
