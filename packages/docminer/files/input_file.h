#pragma once

#include <filesystem>

#include "platform/files.h"

namespace docminer {

/// Larger pictures aren't recognised, nor the pages of larger PDF files.
inline constexpr std::uint64_t kLargestForOcr = 512 << 20;

/// Opens a file to read. Without `allow_download` a file whose content a cloud provider would have
/// to fetch is refused, with `kCloudFileAccessDenied`.
platform::Result<platform::Descriptor> open_input(const std::filesystem::path& path,
                                                  bool allow_download = false);

}  // namespace docminer
