#pragma once

#include <filesystem>
#include <span>

#include "helper/result.h"
#include "platform/accounts.h"
#include "platform/descriptor.h"

namespace tracetap {

/// Open already, since the user may not open it.
struct CaptureFile {
  const char* name;
  platform::Descriptor content;
};

/// Makes a folder with copies of the files as the user would: with the user's rights, and as the
/// user's own. Either all of it is there in the end, or nothing.
helper::Result<void> write_capture(std::span<const CaptureFile> files,
                                   const std::filesystem::path& folder,
                                   const platform::Account& user);

}  // namespace tracetap
