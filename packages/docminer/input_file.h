#pragma once

#include <filesystem>

#include "platform/files.h"

namespace docminer {

/// Opens a file to read. Without `allow_download` a file whose content a cloud provider would have
/// to fetch is refused, with `kCloudFileAccessDenied`.
platform::Result<platform::Descriptor> open_input(const std::filesystem::path& path,
                                                  bool allow_download = false);

}  // namespace docminer
