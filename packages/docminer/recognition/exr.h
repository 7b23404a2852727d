#pragma once

#include "docminer/recognition/picture.h"

namespace docminer {

/// Pictures of the format OpenEXR; nothing for others.
std::optional<PictureSize> read_exr_size(const std::filesystem::path& path);
Picture read_exr(const std::filesystem::path& path);

}  // namespace docminer
